import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite, Transaction } from '@electric-sql/pglite';

const HELPERS = path.join(__dirname, 'carryOver.sql');
const ROWS_AT_ONCE = 1000;

/** Brings all rows of the old tables into new ones that hold nothing but the schema's own, and tells what doesn't fit. */
export async function carryOver(from: PGlite, to: PGlite): Promise<string[]> {
  return from.transaction((old) =>
    to.transaction(async (made) => {
      // Rows come in any order, and what triggers do has been done.
      await made.exec('set local session_replication_role = replica');
      await made.exec(readFileSync(HELPERS, 'utf8'));
      const columnsNow = new Map((await tablesOf(made)).map(({ name, columns }) => [name, columns]));
      const misfits: string[] = [];
      for (const { name, columns } of await tablesOf(old)) {
        const known = columnsNow.get(name);
        const refused = known ? await takeRows(old, made, name) : await countOf(old, name, '*');
        if (refused > 0) misfits.push(`${refused} rows of ${name}`);
        for (const column of columns.filter((one) => known && !known.includes(one))) {
          if ((await countOf(old, name, column)) > 0) misfits.push(`the column ${column} of ${name}`);
        }
      }
      const orphans = await made.query<{ line: string }>('select line from pg_temp.drop_orphans() line');
      misfits.push(...orphans.rows.map(({ line }) => line));
      await countOn(old, made);
      return misfits;
    }),
  );
}

async function tablesOf(sql: Transaction): Promise<{ name: string; columns: string[] }[]> {
  const { rows } = await sql.query<{ name: string; columns: string[] }>(
    `select format('%I.%I', nspname, relname) as name, array_agg(quote_ident(attname)) as columns
     from pg_class c join pg_namespace n on n.oid = relnamespace join pg_attribute on attrelid = c.oid
     where relkind = 'r' and nspname !~ '^pg_' and nspname not in ('information_schema', 'extensions', 'realtime')
       -- Earlier versions kept a note there.
       and (nspname, relname) <> ('platform', 'opening') and attnum > 0 and not attisdropped
     group by 1 order by 1`,
  );
  return rows;
}

async function countOf(sql: Transaction, table: string, what: string): Promise<number> {
  const { rows } = await sql.query<{ count: number }>(`select count(${what})::int as count from ${table}`);
  return rows[0]!.count;
}

/** Tells how many rows don't fit. */
async function takeRows(old: Transaction, made: Transaction, table: string): Promise<number> {
  await made.query('select pg_temp.make_room($1)', [table]);
  await old.exec(`declare kept cursor for select to_jsonb(kept)::text as written from ${table} kept`);
  let refused = 0;
  for (;;) {
    // As text, since numbers may be longer than JavaScript's.
    const { rows } = await old.query<{ written: string }>(`fetch ${ROWS_AT_ONCE} from kept`);
    if (rows.length === 0) break;
    const answer = await made.query<{ refused: number }>(
      'select pg_temp.take_rows($1, $2::text::jsonb) as refused',
      [table, `[${rows.map(({ written }) => written).join()}]`],
    );
    refused += answer.rows[0]!.refused;
  }
  await old.exec('close kept');
  return refused;
}

/** New rows get the numbers after those that were given before. */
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
}
