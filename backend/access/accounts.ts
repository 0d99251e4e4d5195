import type { Sql } from '../server/functionBackend';

/** The kinds of accounts, from the fewest rights to the most: what one kind can reach, all later kinds can reach too. */
const KINDS = ['anybody', 'stranger', 'deactivated', 'ended', 'client', 'colleague'] as const;
type Kind = (typeof KINDS)[number];

/** What the access list calls everybody from this kind of account on. */
const AUDIENCES: Record<Kind, string> = {
  anybody: 'everyone',
  stranger: 'accounts',
  deactivated: 'accounts',
  // The token of an `ended` account is from before all its sign-ins were ended.
  ended: 'accounts',
  client: 'members',
  colleague: 'staff',
};

const LEVELS: Partial<Record<Kind, number>> = { client: 1, ended: 10 };

export interface Account {
  kind: Kind;
  /** The account id; empty for somebody who isn't signed in. */
  id: string;
  /** Empty for somebody who has no record at the firm, and for `ended` accounts. */
  legacyId: string;
}

/** Makes one account of each kind. All are new to the firm, so no rows concern them except their own records. */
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
    // Ending all sign-ins ends only hosted tokens. A legacy id would still let this account in, so it is tried without one.
    accounts.push({ kind, id, legacyId: kind === 'ended' ? '' : legacyId });
    if (!legacyId) continue;
    await sql.query(
      `insert into staff.people (auth_user_id, bubble_user_id, first_name, full_name, user_level, disabled, signed_out_at)
       values ($1, $2, $3, $3, $4, $5, $6)`,
      [id, legacyId, kind, LEVELS[kind] ?? 2, kind === 'deactivated', kind === 'ended' ? 'infinity' : null],
    );
  }
  // Deactivated people, clients and accounts whose sign-ins were ended may still have rights in their records, but these
  // must not let them in. To try that, these accounts get all rights.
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

/** Does the work with this account's rights, then undoes it. Returns the error's code if the work fails. */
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
