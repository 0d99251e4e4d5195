import { spawnSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { addressOf, connect, startPostgresServer } from '../backend/encounters/postgres/server';
import { sortChange } from '../backend/production/change';
import { loadSettingsFile } from '../backend/production/settings';
import { postgresFolder } from './postgres.mjs';

const ROOT = path.join(__dirname, '..');

/** Writes the SQL that brings a firm's project to today's schema. */
async function main(): Promise<void> {
  loadSettingsFile(path.join(ROOT, '.env.local'));
  const project = process.env.DATABASE_URL;
  if (!project) throw new Error('Set DATABASE_URL, the address of the project’s transaction pooler.');
  if (!postgresFolder()) throw new Error('Install PostgreSQL, in the version that the project has.');

  const { folder, stop } = await startPostgresServer({}, ['schema']);
  try {
    await prepare(folder);
    const { change, later } = sortChange(compare(project, folder));
    writeFileSync(path.join(ROOT, 'change.sql'), change);
    writeFileSync(path.join(ROOT, 'later.sql'), later);
    console.log('Wrote change.sql and later.sql');
  } finally {
    await stop();
  }
}

/**
 * Removes what only the local back end needs, and gives the server's owner the name that they have in hosted projects: about
 * any other role, the service's command would write something.
 */
async function prepare(folder: string): Promise<void> {
  const platform = await connect(folder, 'platform', 'firm');
  await platform.query('drop schema platform, payments cascade; alter role postgres superuser');
  await platform.end();
  const postgres = await connect(folder, 'postgres', 'firm');
  await postgres.query('alter role platform rename to supabase_admin; alter role postgres nosuperuser');
  await postgres.end();
}

/** What the hosted service's own command writes when it compares the project with the server in this folder. */
function compare(project: string, folder: string): string {
  const written = path.join(folder, 'written.sql');
  const today = addressOf(folder, 'postgres', 'firm');
  const options = ['--use-pg-delta', '--from', project, '--to', today, '--output', written];
  const { status } = spawnSync('npx', ['--yes', 'supabase@3', 'db', 'diff', ...options], {
    stdio: 'inherit',
  });
  if (status !== 0) throw new Error('The project couldn’t be compared with today’s schema.');
  return readFileSync(written, 'utf8');
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exitCode = 1;
});
