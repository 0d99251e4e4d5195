import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite, Transaction } from '@electric-sql/pglite';

const HELPERS = path.join(__dirname, 'carryOver.sql');
/** Stands for an empty value in a column that now must have one. The database puts the column's default there. */
const DEFAULT = randomUUID();
/**
 * The codes of errors that tell of a row that doesn't fit: bad data, a broken rule, too long. Others, such as a full disk,
 * end the whole work.
 */
const MISFIT = /^(22|23|54|P0)/;

interface Table {
  name: string;
  columns: Column[];
  /** Whether people choose the keys of new rows, such as a state's, and not the database. */
  is_keyed: boolean;
}

interface Column {
  name: string;
  type: string;
  /** The column's default as SQL. */
  preset: string | null;
  is_required: boolean;
}

interface Rows {
  columns: Column[];
  /** One line for each row, as PostgreSQL's `copy` writes them. */
  lines: Buffer<ArrayBuffer>;
}

/**
 * Copies all rows of the old tables into new tables, which hold only the schema's own rows until then. Returns what doesn't
 * fit.
 */
export async function carryOver(from: PGlite, to: PGlite): Promise<string[]> {
  await countTransactionsOn(from, to);
  return from.transaction((old) =>
    to.transaction(async (made) => {
      // Switches off foreign keys and triggers: rows come in any order, and what triggers do was done in the old tables.
      await made.exec('set local session_replication_role = replica');
      await made.exec(readFileSync(HELPERS, 'utf8'));
      const writable = await tablesOf(made, "attgenerated = ''");
      const tablesNow = new Map(writable.map((table) => [table.name, table]));
      const misfits: string[] = [];
      for (const table of await tablesOf(old)) {
        misfits.push(...(await takeTable(old, made, table, tablesNow.get(table.name))));
      }
      const orphans = await made.query<{ line: string }>('select line from pg_temp.drop_orphans() line');
      misfits.push(...orphans.rows.map(({ line }) => line));
      await countOn(old, made);
      return misfits;
    }),
  );
}

/**
 * Lets transaction numbers go on where the old database stopped. Changes that were made together are known by their number,
 * so no later transaction may get it again.
 */
async function countTransactionsOn(from: PGlite, to: PGlite): Promise<void> {
  const { rows } = await from.query<{ next: string }>(
    'select pg_snapshot_xmax(pg_current_snapshot())::text as next',
  );
  await to.exec(`do $$ begin
    while pg_current_xact_id() < '${rows[0]!.next}' loop commit; end loop;
  end $$`);
}

async function tablesOf(sql: Transaction, which = 'true'): Promise<Table[]> {
  const { rows } = await sql.query<Table>(
    `select format('%I.%I', nspname, relname) as name,
       jsonb_agg(jsonb_build_object('name', quote_ident(attname), 'is_required', attnotnull,
         'type', format_type(atttypid, atttypmod), 'preset', pg_get_expr(adbin, adrelid))) as columns,
       coalesce(bool_and(not atthasdef and attidentity = '') filter (where attnum = any (indkey)), false) as is_keyed
     from pg_class c join pg_namespace n on n.oid = relnamespace join pg_attribute on attrelid = c.oid
     left join pg_attrdef on adrelid = c.oid and adnum = attnum left join pg_index on indrelid = c.oid and indisprimary
     where relkind = 'r' and nspname !~ '^pg_' and nspname not in ('information_schema', 'extensions', 'realtime')
       and attnum > 0 and not attisdropped and ${which}
       -- Earlier versions used these columns for themselves. Their loss needn't be reported.
       and (nspname, relname, attname) not in (('platform', 'opening', 'last_transaction'), ('platform', 'demo_days', 'seed'))
     group by 1 order by 1`,
  );
  return rows;
}

/** Copies the rows of one old table into the new one, and returns what doesn't fit. */
async function takeTable(old: Transaction, made: Transaction, then: Table, now?: Table): Promise<string[]> {
  const { name } = then;
  const countOf = async (what: string) => {
    const { rows } = await old.query<{ count: number }>(`select count(${what})::int as count from ${name}`);
    return rows[0]!.count;
  };
  const shared =
    now?.columns.filter(({ name: column }) => then.columns.some((one) => one.name === column)) ?? [];
  if (!now || shared.length === 0) {
    const count = await countOf('*');
    return count > 0 ? [`${count} rows of ${name}`] : [];
  }

  const rows = await read(old, name, shared);
  const own = await read(made, name, now.columns);
  await made.exec(`delete from only ${name}`);
  // The schema decides which files a bucket takes, so its own rows come first there.
  const [first, second] = name === 'storage.buckets' ? [own, rows] : [rows, own];
  const faults = await write(made, name, first);
  // Adds the schema's own rows whose key is still free. For buckets, it adds the old rows. Where the database generates the
  // keys, the schema's own rows are already among the old ones.
  if (now.is_keyed) await write(made, name, second);

  const misfits = faults.length > 0 ? [`${faults.length} rows of ${name}: ${faults[0]}`] : [];
  for (const { name: column, type, preset } of then.columns) {
    const next = now.columns.find((one) => one.name === column);
    if (next?.type === type) continue;
    // Values that get another type count as lost, as they may be rounded or cut. In a column that no longer exists, only
    // those count that differ from its default.
    const lost = await countOf(next ? column : `nullif(${column}::text, (${preset})::${type}::text)`);
    if (lost > 0) misfits.push(`the column ${column} of ${name} (${type})`);
  }
  return misfits;
}

async function read(sql: Transaction, table: string, columns: Column[]): Promise<Rows> {
  const contents = columns.map(({ name, preset, is_required }) =>
    preset && is_required ? `coalesce(${name}::text, '${DEFAULT}')` : name,
  );
  const { blob } = await sql.query(`copy (select ${contents.join()} from only ${table}) to '/dev/blob'`);
  return { columns, lines: blob ? Buffer.from(await blob.arrayBuffer()) : Buffer.alloc(0) };
}

/** Writes the rows, and returns the error of each one that doesn't fit. */
async function write(sql: Transaction, table: string, { columns, lines }: Rows): Promise<string[]> {
  if (lines.length === 0) return [];
  const names = columns.map(({ name }) => name).join();
  let fault = '';
  await sql.exec('savepoint part');
  try {
    const blob = new Blob([lines]);
    await sql.query(`copy ${table} (${names}) from '/dev/blob' (default '${DEFAULT}')`, [], { blob });
    await sql.exec('release part');
    return [];
  } catch (error) {
    const { code = '', message } = error as { code?: string; message: string };
    if (!MISFIT.test(code)) throw error;
    fault = message;
    await sql.exec('rollback to part; release part');
  }
  // To find the rows that don't fit, each half is written by itself. The cut is at the end of a row near the middle, or else
  // after the first row.
  const half = lines.lastIndexOf('\n', lines.length / 2 - 1) + 1 || lines.indexOf('\n') + 1;
  if (half === lines.length) return [fault];
  const faults = await write(sql, table, { columns, lines: lines.subarray(0, half) });
  return faults.concat(await write(sql, table, { columns, lines: lines.subarray(half) }));
}

/** New rows get the numbers after the last ones of the old tables. */
async function countOn(old: Transaction, made: Transaction): Promise<void> {
  const { rows } = await old.query<{ name: string; last: string }>(
    `select format('%I.%I', schemaname, sequencename) as name, last_value::text as last from pg_sequences
     where last_value is not null and schemaname <> 'realtime'`,
  );
  for (const { name, last } of rows) {
    await made.query(
      `select setval(to_regclass($1), greatest($2::text::bigint, (
         select last_value from pg_sequences where format('%I.%I', schemaname, sequencename) = $1)))
       where to_regclass($1) is not null`,
      [name, last],
    );
  }
  await made.exec('select pg_temp.count_on()');
}
