import { readFileSync } from 'node:fs';
import path from 'node:path';

import { Session } from '../../encounters/postgres/session';

/**
 * Copies the demo firm into a database of its own, which belongs to this data folder. Returns its address for the role that
 * is named.
 */
export async function copyFirm(data: string): Promise<(role: string) => string> {
  const folder = process.env.POSTGRES_FOLDER!;
  const name = path.basename(data);
  const server = await Session.open(folder, 'platform', 'postgres');
  const { rows } = await server.query('select from pg_database where datname = $1', [name]);
  if (rows.length === 0) {
    await server.run(`create database "${name}" template firm`);
    const copy = await Session.open(folder, 'platform', name);
    await copy.run(readFileSync(path.join(__dirname, 'strict.sql'), 'utf8'));
    await copy.run('select realtime.watch_tables(); truncate realtime.changes');
    await copy.close();
  }
  await server.close();
  return (role) => `postgres://${role}@localhost/${name}?host=${encodeURIComponent(folder)}&sslmode=disable`;
}
