import type { Sql } from '../server/functionBackend';
import { audienceOf, tryAs, type Account } from './accounts';
import { SAMPLES } from './tables';

interface Procedure {
  name: string;
  arguments: string[];
  open_to_everyone: boolean;
  open_to_accounts: boolean;
}

const PROCEDURES = `
  select p.proname as name,
    array(select format_type(type, null) from unnest(p.proargtypes::oid[]) with ordinality a(type, place)
      where place <= p.pronargs - p.pronargdefaults order by place) as arguments,
    has_function_privilege('anon', p.oid, 'execute') as open_to_everyone,
    has_function_privilege('authenticated', p.oid, 'execute') as open_to_accounts
  from pg_proc p
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and p.prorettype <> 'trigger'::regtype
  order by p.proname`;

const ROWS_WRITTEN = `
  select coalesce(sum(n_tup_ins + n_tup_upd + n_tup_del), 0)::int as written from pg_stat_xact_user_tables`;

/** Who can call each procedure. Accounts count only if made-up arguments let them read or change something. */
export async function describeProcedures(
  sql: Sql,
  accounts: Account[],
): Promise<[name: string, audience: string][]> {
  const { rows: procedures } = await sql.query<Procedure>(PROCEDURES);
  const described: [string, string][] = [];
  for (const procedure of procedures) {
    described.push([procedure.name, await audienceOfProcedure(sql, accounts, procedure)]);
  }
  return described;
}

async function audienceOfProcedure(sql: Sql, accounts: Account[], procedure: Procedure): Promise<string> {
  if (procedure.open_to_everyone) return 'everyone';
  if (!procedure.open_to_accounts) return 'nobody';
  const values = procedure.arguments.map((type) => {
    const sample = SAMPLES.find(([types]) => types.test(type))?.[1] ?? `'strange'`;
    return `${sample}::${type}`;
  });
  const audience = await audienceOf(accounts, async (account) => {
    const answer = await tryAs(sql, account, async () => {
      const before = await rowsWritten(sql);
      const { rows } = await sql.query<{ answer: unknown }>(
        `select to_jsonb(answer) as answer from public.${procedure.name}(${values.join()}) answer`,
      );
      const strange = rows.filter((row) => !JSON.stringify(row).includes(account.id || 'nobody'));
      return strange.some((row) => holdsSomething(row.answer)) || (await rowsWritten(sql)) > before;
    });
    return answer === true;
  });
  return audience ?? 'concerned';
}

async function rowsWritten(sql: Sql): Promise<number> {
  return (await sql.query<{ written: number }>(ROWS_WRITTEN)).rows[0]!.written;
}

function holdsSomething(answer: unknown): boolean {
  return typeof answer === 'object' && answer !== null
    ? Object.values(answer).some(holdsSomething)
    : Boolean(answer);
}
