import { execFileSync, spawn } from 'node:child_process';
import { chownSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { Client } from 'pg';

import { OLDEST_POSTGRES, postgresFolder } from '../../../scripts/postgres.mjs';
import { sqlFiles } from '../../local/tables';

const BACKEND = path.join(__dirname, '../..');
/** Test data needn't survive a power cut, so the server doesn't wait for the disk. */
const SETTINGS = {
  listen_addresses: '',
  search_path: '"$user", public, extensions',
  max_connections: 100,
  fsync: 'off',
  synchronous_commit: 'off',
  full_page_writes: 'off',
  log_min_messages: 'fatal',
};

/** Who owns the server, and who owns the firm's tables, as in the hosted project. */
export type Role = 'platform' | 'postgres';

export interface PostgresServer {
  /** The folder with the server's socket. */
  folder: string;
  stop(): Promise<void>;
}

/** Starts a PostgreSQL server of its own with these parts of the demo firm in the database `firm`. */
export async function startPostgresServer(
  settings: Record<string, string> = {},
  parts = ['schema', 'seed', 'seed/daily'],
): Promise<PostgresServer> {
  const programs = postgresFolder();
  if (!programs) throw new Error(`Install PostgreSQL ${OLDEST_POSTGRES} or newer, or run other tests only.`);
  const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-pg-'));
  const user = unprivilegedUser();
  if (user) chownSync(folder, user.uid, user.gid);
  const data = path.join(folder, 'data');
  const setUp = [
    '--pgdata',
    data,
    '--username',
    'platform',
    '--auth',
    'trust',
    '--encoding',
    'UTF8',
    '--no-sync',
  ];
  execFileSync(path.join(programs, 'initdb'), [...setUp, '--locale', 'C.UTF-8'], {
    ...user,
    stdio: 'pipe',
    cwd: folder,
  });

  const options = Object.entries({ ...SETTINGS, ...settings }).flatMap(([name, value]) => [
    '-c',
    `${name}=${value}`,
  ]);
  const server = spawn(path.join(programs, 'postgres'), ['-D', data, '-k', folder, ...options], {
    ...user,
    cwd: folder,
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  const ended = new Promise((resolve) => server.once('close', resolve));
  const stop = async () => {
    server.kill('SIGINT');
    await ended;
    rmSync(folder, { recursive: true, force: true });
  };
  try {
    await makeFirm(folder, parts);
  } catch (error) {
    await stop();
    throw error;
  }
  return { folder, stop };
}

/** PostgreSQL refuses to run as root, so root starts it as another user. */
function unprivilegedUser(): { uid: number; gid: number } | undefined {
  if (process.getuid?.() !== 0) return undefined;
  const idOf = (kind: string) => Number(execFileSync('id', [kind, 'nobody'], { encoding: 'utf8' }));
  return { uid: idOf('-u'), gid: idOf('-g') };
}

async function makeFirm(folder: string, parts: string[]): Promise<void> {
  const server = await openOnceItRuns(folder);
  await server.query('create database firm');
  await server.end();
  await runFiles(folder, 'platform', [
    path.join(BACKEND, 'local/platform.sql'),
    path.join(__dirname, 'hosted.sql'),
  ]);
  await runFiles(
    folder,
    'postgres',
    parts.flatMap((part) => sqlFiles(path.join(BACKEND, part))),
  );
}

async function openOnceItRuns(folder: string): Promise<Client> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await connect(folder, 'platform', 'postgres');
    } catch (error) {
      if (attempt > 300) throw error;
      await wait(100);
    }
  }
}

/** Connects to a database of the server whose socket is in this folder. */
export async function connect(folder: string, user: Role, database: string): Promise<Client> {
  const client = new Client({ host: folder, user, database });
  await client.connect();
  return client;
}

/** The address of a database of the server whose socket is in this folder. */
export function addressOf(folder: string, user: Role, database: string): string {
  return `postgres://${user}@localhost/${database}?host=${encodeURIComponent(folder)}&sslmode=disable`;
}

/**
 * Runs these files on the firm's database, in one transaction: records of the demo day find each other by the time at which it
 * began.
 */
export async function runFiles(folder: string, user: Role, files: string[]): Promise<void> {
  const client = await connect(folder, user, 'firm');
  await client.query('begin');
  for (const file of files) {
    await client.query(`reset all;\n${readFileSync(file, 'utf8')}`).catch((error: Error) => {
      throw new Error(`${file}: ${error.message}`, { cause: error });
    });
  }
  await client.query('commit');
  await client.end();
}
