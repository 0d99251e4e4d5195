import { readFileSync } from 'node:fs';
import path from 'node:path';

import { addressOf, connect, type Role } from '../../encounters/postgres/server';

/** The address of the database that belongs to this data folder, for one of its roles. */
export const databaseAddress = (data: string, role: Role): string =>
  addressOf(process.env.POSTGRES_FOLDER!, role, path.basename(data));

/** Copies the demo firm into a database for this data folder, unless it has one. */
export async function copyFirm(data: string): Promise<void> {
  const folder = process.env.POSTGRES_FOLDER!;
  const name = path.basename(data);
  const server = await connect(folder, 'platform', 'postgres');
  const { rows } = await server.query('select from pg_database where datname = $1', [name]);
  if (rows.length === 0) {
    await server.query(`create database "${name}" template firm`);
    const copy = await connect(folder, 'platform', name);
    await copy.query(readFileSync(path.join(__dirname, 'strict.sql'), 'utf8'));
    await copy.query('select realtime.watch_tables(); truncate realtime.changes');
    await copy.end();
  }
  await server.end();
}
