import type { Sql } from '../server/functionBackend';
import { audienceOf, tryAs, type Account } from './accounts';

export interface Table {
  /** The schema and name, quoted for SQL. */
  id: string;
  name: string;
  /** The role with which signed-in people ask for this table. Views of the legacy service have one of their own. */
  role: 'authenticated' | 'legacy_app';
  is_view: boolean;
  is_live: boolean;
  /** An SQL condition, when only some of the table's rows are described. */
  where?: string;
  columns: Column[];
}

interface Column {
  name: string;
  type: string;
  /** Whether an insert must give a value, because the column has no default. */
  required: boolean;
  written: boolean;
}

const TABLES = `
  select format('%I.%I', n.nspname, c.relname) as id, c.relname as name, c.relkind = 'v' as is_view,
    case when n.nspname = 'legacy' then 'legacy_app' else 'authenticated' end as role,
    exists (select from pg_publication_tables p where p.pubname = 'supabase_realtime' and p.schemaname = n.nspname
      and p.tablename = c.relname) as is_live,
    (select json_agg(json_build_object(
        'name', quote_ident(attname), 'type', format_type(atttypid, atttypmod),
        'required', attnotnull and not atthasdef and attidentity = '',
        'written', attgenerated = '' and attidentity <> 'a') order by attnum)
      from pg_attribute where attrelid = c.oid and attnum > 0 and not attisdropped) as columns
  from pg_class c join pg_namespace n on n.oid = c.relnamespace
  where c.relkind in ('r', 'p', 'v') and
    (n.nspname = 'public' or n.nspname = 'legacy' and c.relkind = 'v' or c.oid = 'storage.objects'::regclass)
  order by c.relname`;

export async function findTables(sql: Sql): Promise<Table[]> {
  return (await sql.query<Table>(TABLES)).rows;
}

/** Gives each empty table a row that concerns nobody, without regard for its checks and references. */
export async function fillEmptyTables(sql: Sql, tables: Table[]): Promise<void> {
  await sql.query(`set local session_replication_role = replica`);
  const { rows: checks } = await sql.query<{ drop: string }>(
    `select format('alter table %s drop constraint %I', conrelid::regclass, conname) as drop from pg_constraint
     where contype = 'c' and connamespace = 'public'::regnamespace and conrelid <> 0`,
  );
  for (const check of checks) await sql.query(check.drop);
  for (const { id, is_view, columns } of tables) {
    if (is_view) continue;
    const { rows } = await sql.query(`select from ${id} limit 1`);
    if (rows.length > 0) continue;
    const given = columns.filter(({ required }) => required);
    const values = given.map(({ type }) => SAMPLES.find(([types]) => types.test(type))?.[1] ?? `'strange'`);
    await sql.query(
      given.length > 0
        ? `insert into ${id} (${given.map(({ name }) => name).join()}) values (${values.join()})`
        : `insert into ${id} default values`,
    );
  }
  await sql.query('set local session_replication_role = origin');
}

/** Sample values in SQL, by the type of the column. */
export const SAMPLES: [types: RegExp, value: string][] = [
  [/\[\]$/, `'{}'`],
  [/^uuid/, 'gen_random_uuid()'],
  [/^(smallint|integer|bigint|numeric|real|double)/, '1'],
  [/^bool/, 'false'],
  [/^time /, `'12:00'`],
  [/^(timestamp|date)/, 'now()'],
  [/^json/, `'{}'`],
  [/^interval/, `'1 hour'`],
];

/** Who may do what with the table's rows, such as `read staff, change concerned`. */
export async function describeTable(sql: Sql, accounts: Account[], table: Table): Promise<string> {
  const described: string[] = [];
  for (const [verb, command] of VERBS) {
    const audience =
      (await audienceOf(accounts, (account) => reachesRows(sql, account, table, command))) ??
      ((await mayConcern(sql, table, command)) ? 'concerned' : null);
    if (audience) described.push(`${verb} ${audience}`);
  }
  return described.join(', ') || 'nobody';
}

const VERBS = [
  ['read', 'select'],
  ['add', 'insert'],
  ['change', 'update'],
  ['remove', 'delete'],
] as const;

type Command = (typeof VERBS)[number][1];

async function reachesRows(sql: Sql, account: Account, table: Table, command: Command): Promise<boolean> {
  const { id, where = 'true' } = table;
  const own = [account.id, account.legacyId].filter(Boolean);
  const strange = [where, ...own.map((mine) => `strpos(t::text, '${mine}') = 0`)].join(' and ');
  const columns = await writableColumns(sql, table, command);
  if (columns.length === 0 && (command === 'insert' || command === 'update')) return false;
  const sample =
    command === 'insert' &&
    (await sql.query<{ row: object }>(`select to_jsonb(t) as row from ${id} t where ${strange} limit 1`));
  const row = sample && JSON.stringify(sample.rows[0]?.row ?? {});

  const answer = await tryAs(
    sql,
    account,
    async () => {
      switch (command) {
        case 'select':
          return (await sql.query(`select from ${id} t where ${strange} limit 1`)).rows.length;
        case 'insert': {
          const names = columns.join();
          await sql.query(
            `insert into ${id} (${names}) select ${names} from jsonb_populate_record(null::${id}, $1)`,
            [row],
          );
          return 1;
        }
        case 'update':
          return (await sql.query(`update ${id} t set ${columns[0]} = ${columns[0]} where ${strange}`))
            .affectedRows!;
        case 'delete':
          return (await sql.query(`delete from ${id} t where ${strange}`)).affectedRows!;
      }
    },
    table.role,
  );
  // PostgreSQL checks rights first, so any other error means that the account has them. Code 55000 tells of a view that
  // nobody can write to.
  return typeof answer === 'number' ? answer > 0 : !['42501', '55000'].includes(answer.code);
}

async function writableColumns(sql: Sql, { id, role, columns }: Table, command: Command): Promise<string[]> {
  if (command !== 'insert' && command !== 'update') return [];
  const written = columns.filter((column) => column.written).map(({ name }) => name);
  const { rows } = await sql.query<{ name: string }>(
    `select name from unnest($1::text[]) name
     where has_column_privilege($4::text, $2, trim('"' from name), $3)`,
    [written, id, command, role],
  );
  return rows.map(({ name }) => name);
}

/** Whether people may reach rows that concern them, when none of the tried accounts could reach the others. */
async function mayConcern(sql: Sql, { id, role, where, is_view }: Table, command: Command): Promise<boolean> {
  const { rows } = await sql.query(
    `select from pg_class c
     where c.oid = $1::regclass
       and (has_table_privilege($6::text, c.oid, $2)
         or $2 <> 'delete' and has_any_column_privilege($6::text, c.oid, $2))
       and ($3 or not relrowsecurity or exists (
         select from pg_policy where polrelid = c.oid and polcmd in ('*', $4)
           and ($5::text is null or strpos(concat(pg_get_expr(polqual, c.oid), pg_get_expr(polwithcheck, c.oid)), $5) > 0)
       ))`,
    [
      id,
      command,
      is_view,
      { select: 'r', insert: 'a', update: 'w', delete: 'd' }[command],
      where && bucketIn(where),
      role,
    ],
  );
  return rows.length > 0;
}

const bucketIn = (where: string) => /'.*'/.exec(where)![0];
