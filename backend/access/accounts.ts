import type { Sql } from '../server/database';

/** From the widest door to the narrowest: what is open to one is open to those after them too. */
const KINDS = ['anybody', 'stranger', 'deactivated', 'ended', 'client', 'colleague'] as const;
type Kind = (typeof KINDS)[number];

/** How the list names the widest kind that gets in. */
const AUDIENCES: Record<Kind, string> = {
  anybody: 'everyone',
  stranger: 'accounts',
  deactivated: 'accounts',
  // A token from before all sign-ins of the account were ended.
  ended: 'accounts',
  client: 'members',
  colleague: 'staff',
};

const LEVELS: Partial<Record<Kind, number>> = { client: 1, ended: 10 };

export interface Account {
  kind: Kind;
  /** The hosted user id; empty for who hasn't signed in. */
  id: string;
  /** Empty for who has no record at the firm. */
  legacyId: string;
}

/** Makes one account of each kind, new to the firm: no row but their own record concerns them. */
export async function makeAccounts(sql: Sql): Promise<Account[]> {
  const accounts: Account[] = [];
  for (const kind of KINDS) {
    if (kind === 'anybody') {
      accounts.push({ kind, id: '', legacyId: '' });
      continue;
    }
    const { rows } = await sql.query<{ id: string }>(
      'insert into auth.users (email) values ($1) returning id',
      [`${kind}@access.test`],
    );
    const { id } = rows[0]!;
    const legacyId = kind === 'stranger' ? '' : `access-${kind}`;
    // Only accounts of the hosted service are ended so.
    accounts.push({ kind, id, legacyId: kind === 'ended' ? '' : legacyId });
    if (!legacyId) continue;
    await sql.query(
      `insert into staff.people (auth_user_id, bubble_user_id, first_name, full_name, user_level, disabled, signed_out_at)
       values ($1, $2, $3, $3, $4, $5, $6)`,
      [id, legacyId, kind, LEVELS[kind] ?? 2, kind === 'deactivated', kind === 'ended' ? 'infinity' : null],
    );
  }
  // Whoever is gone keeps what they were given, and may do nothing for it.
  const { rows } = await sql.query<{ rights: string }>(
    `select string_agg(attname || ' = true', ', ') as rights from pg_attribute
     where attrelid = 'staff.people'::regclass and starts_with(attname, 'p_')`,
  );
  await sql.query(
    `update staff.people p set ${rows[0]!.rights}
     where starts_with(bubble_user_id, 'access-') and (staff.is_gone(p) or signed_out_at is not null)`,
  );
  return accounts;
}

/** The widest audience that gets in; null when nobody does. */
export async function audienceOf(
  accounts: Account[],
  getsIn: (account: Account) => Promise<boolean>,
): Promise<string | null> {
  for (const account of accounts) if (await getsIn(account)) return AUDIENCES[account.kind];
  return null;
}

/** Does the work with this account's rights and undoes it. Answers with the error's code where there is one. */
export async function tryAs<Result>(
  sql: Sql,
  { id, legacyId }: Account,
  work: () => Promise<Result>,
  signedInRole = 'authenticated',
): Promise<Result | { code: string }> {
  const role = id ? signedInRole : 'anon';
  await sql.query('savepoint attempt');
  try {
    await sql.query(
      `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
         set_config('legacy.user_id', $3, true)`,
      [role, JSON.stringify({ role, ...(role === 'authenticated' && { sub: id, iat: 0 }) }), legacyId],
    );
    return await work();
  } catch (error) {
    return { code: (error as { code: string }).code };
  } finally {
    await sql.query('rollback to savepoint attempt');
  }
}
