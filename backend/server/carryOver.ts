import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite, Transaction } from '@electric-sql/pglite';

const HELPERS = path.join(__dirname, 'carryOver.sql');

/**
 * Brings what people have written since the old tables were made into new ones, and tells what no longer fits. The demo
 * firm's own records come from the new schema's seed, unless somebody has changed them.
 */
export async function carryOver(from: PGlite, to: PGlite): Promise<string[]> {
  const tables = await from.query<{ name: string }>(
    `select format('%I.%I', nspname, relname) as name from pg_class join pg_namespace n on n.oid = relnamespace
     where relkind = 'r' and nspname !~ '^pg_' and nspname not in ('information_schema', 'extensions', 'realtime')
     order by name`,
  );
  return to.transaction(async (transaction) => {
    // Rows come in any order, and what triggers do has been done.
    await transaction.exec('set local session_replication_role = replica');
    await transaction.exec(readFileSync(HELPERS, 'utf8'));
    const misfits: string[] = [];
    for (const { name } of tables.rows) {
      // As text, since numbers may be longer than JavaScript's.
      const { rows } = await from.query<{ written: string | null }>(
        `select jsonb_agg(to_jsonb(kept))::text as written from ${name} kept
         where xmin::text::bigint > (select last_transaction from platform.opening)`,
      );
      const written = rows[0]?.written;
      if (!written) continue;
      misfits.push(...(await told(transaction, 'pg_temp.take_rows($1, $2::text::jsonb)', [name, written])));
    }
    misfits.push(...(await told(transaction, 'pg_temp.drop_orphans()', [])));
    await countOn(from, transaction);
    return misfits;
  });
}

async function told(transaction: Transaction, call: string, values: string[]): Promise<string[]> {
  const { rows } = await transaction.query<{ line: string }>(`select line from ${call} line`, values);
  return rows.map(({ line }) => line);
}

/** New rows get the numbers after those that were given before. */
async function countOn(from: PGlite, to: Transaction): Promise<void> {
  const { rows } = await from.query<{ name: string; last: string }>(
    `select format('%I.%I', schemaname, sequencename) as name, last_value::text as last from pg_sequences
     where last_value is not null and schemaname not in ('platform', 'realtime')`,
  );
  for (const { name, last } of rows) {
    await to.query(
      `select setval(to_regclass($1), greatest($2::text::bigint, (
         select last_value from pg_sequences where format('%I.%I', schemaname, sequencename) = $1)))
       where to_regclass($1) is not null`,
      [name, last],
    );
  }
}
