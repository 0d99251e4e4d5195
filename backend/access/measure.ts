import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { startServer } from '../local/server';
import type { Sql } from '../server/functionBackend';
import { makeAccounts, type Account } from './accounts';
import { describeFunctions } from './functions';
import { describeProcedures } from './procedures';
import { describeTable, fillEmptyTables, findTables } from './tables';

/** Prints the access list as the database and the server functions really behave. */
async function main(): Promise<void> {
  const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-access-'));
  const { backend, close } = await startServer({
    host: '127.0.0.1',
    port: 0,
    folder,
    schema: path.join(__dirname, '../schema'),
    seed: path.join(__dirname, '../seed'),
    schedule: false,
  });
  try {
    const accounts = await backend.database.asOwner(makeAccounts);
    const functions = await describeFunctions(backend, accounts);
    const lines = functions.map(([name, audience]) => line('function', name, `call ${audience}`));
    lines.push(...(await backend.database.asOwner((sql) => describeDatabase(sql, accounts))));
    console.log(lines.sort().join('\n'));
  } finally {
    await close();
    rmSync(folder, { recursive: true, force: true });
  }
}

async function describeDatabase(sql: Sql, accounts: Account[]): Promise<string[]> {
  await sql.query('savepoint untouched');
  const lines: string[] = [];
  const all = await findTables(sql);
  const tables = all.filter(({ id }) => id !== 'storage.objects');
  await fillEmptyTables(sql, tables);
  for (const table of tables) {
    const access = await describeTable(sql, accounts, table);
    const kind = table.role === 'legacy_app' ? 'legacy view' : table.is_view ? 'view' : 'table';
    lines.push(line(kind, table.name, table.is_live ? `${access}; live` : access));
  }

  const objects = all.find(({ id }) => id === 'storage.objects')!;
  const { rows: buckets } = await sql.query<{ id: string; public: boolean }>(
    'select id, public from storage.buckets',
  );
  for (const { id, public: isPublic } of buckets) {
    await sql.query('insert into storage.objects (bucket_id, name) values ($1, $2)', [
      id,
      'strange/strange.jpg',
    ]);
    const access = await describeTable(sql, accounts, { ...objects, where: `bucket_id = '${id}'` });
    lines.push(line('bucket', id, isPublic ? `${access}; public links` : access));
  }

  for (const [name, audience] of await describeProcedures(sql, accounts)) {
    lines.push(line('procedure', name, `call ${audience}`));
  }
  await sql.query('rollback to savepoint untouched');
  return lines;
}

function line(kind: string, name: string, access: string): string {
  return `${kind} ${name}: ${access}`;
}

main().catch((error: Error) => {
  console.error(error);
  process.exit(1);
});
