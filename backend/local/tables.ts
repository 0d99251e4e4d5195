import { createHash, randomUUID } from 'node:crypto';
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';

import { PGlite } from '@electric-sql/pglite';
import { btree_gist } from '@electric-sql/pglite/contrib/btree_gist';
import { citext } from '@electric-sql/pglite/contrib/citext';
import { fuzzystrmatch } from '@electric-sql/pglite/contrib/fuzzystrmatch';
import { hstore } from '@electric-sql/pglite/contrib/hstore';
import { ltree } from '@electric-sql/pglite/contrib/ltree';
import { moddatetime } from '@electric-sql/pglite/contrib/moddatetime';
import { pg_stat_statements } from '@electric-sql/pglite/contrib/pg_stat_statements';
import { pg_trgm } from '@electric-sql/pglite/contrib/pg_trgm';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';
import { unaccent } from '@electric-sql/pglite/contrib/unaccent';
import { uuid_ossp } from '@electric-sql/pglite/contrib/uuid_ossp';

import { carryOver } from './carryOver';
import { claim } from './claim';
import { hasRoom } from './disk';

const PLATFORM_SQL = path.join(__dirname, 'platform.sql');
const POSTGRES_VERSION = path.join(__dirname, '../../node_modules/@electric-sql/pglite/package.json');
const TEMPLATES = path.join(__dirname, '../../node_modules/.cache/sentrova-backend');
/** The extensions that a schema may create. */
const EXTENSIONS = {
  btree_gist,
  citext,
  fuzzystrmatch,
  hstore,
  ltree,
  moddatetime,
  pg_stat_statements,
  pg_trgm,
  pgcrypto,
  unaccent,
  uuid_ossp,
};
/** This file lies beside the database's own, and tells which schema the tables were made from. */
const VERSION = 'schema.version';
/** PostgreSQL fills its buffers at each start. With the usual 128 MB, this takes half of the start. */
const BUFFERS = '32MB';
/**
 * How deep PostgreSQL's calls may go. At this depth they take up to 2 MB of Node's own stack, so the back end is started
 * with a larger `--stack-size`.
 */
const STACK_DEPTH = '200kB';
/** The status with which the engine ends a refused statement. */
const REFUSED = 100;
/** Undoes settings that a dumped schema has changed, before the next file runs. */
const FRESH_SESSION = 'reset all; set search_path to "$user", public, extensions;';
const A_DAY = 24 * 60 * 60 * 1000;

export interface TablesSource {
  /** The folder of numbered SQL files. */
  schema: string;
  /** The folder with the demo firm's records, if there is one. */
  seed: string;
}

/** Opens the tables in this data folder. They are made from the schema if there are none yet, or if it has changed. */
export async function openTables(folder: string, source: TablesSource): Promise<PGlite> {
  const tables = path.join(folder, 'database');
  const unfinished = `${tables}-unfinished`;
  mkdirSync(folder, { recursive: true });
  await claim(folder);
  rmSync(unfinished, { recursive: true, force: true });
  if (!hasRoom(folder)) throw new Error(`The disk with ${folder} is full. Make room and start again.`);
  // The last run may have ended before the new tables were in place, or somebody has deleted these to go back to the old
  // ones.
  const aside = readdirSync(folder).filter((name) => name.startsWith('database-until-'));
  if (!existsSync(tables) && aside.length > 0) renameSync(path.join(folder, aside.sort().at(-1)!), tables);

  const schemaOnly = { ...source, seed: '' };
  const version = fingerprint(schemaOnly);
  const isNew = !existsSync(tables);
  if (isNew || readIfThere(path.join(tables, VERSION)) !== version) {
    cpSync(await template(isNew ? source : schemaOnly), unfinished, { recursive: true });
    writeFileSync(path.join(unfinished, VERSION), version);
    if (isNew) renameSync(unfinished, tables);
    else await replace(tables, unfinished);
  }
  return openPostgres(tables);
}

/** When the tables in this data folder were made, in epoch milliseconds. */
export function birthOf(folder: string): number {
  return statSync(path.join(folder, 'database', VERSION)).mtimeMs;
}

/**
 * Brings all records into the new tables and puts these in place. The old tables are kept only if some records no longer
 * fit.
 */
async function replace(tables: string, successor: string): Promise<void> {
  console.log('The schema has changed, so the tables are made anew.');
  const misfits = await withPostgres(tables, (from) =>
    withPostgres(successor, (to) => carryOver(from, to)),
  ).catch((error: Error) => {
    rmSync(successor, { recursive: true, force: true });
    throw new Error(`Bringing the records over failed, so the old tables stay: ${error.message}`);
  });
  const aside = `${tables}-until-${new Date().toISOString().replaceAll(':', '-')}`;
  if (misfits.length === 0) {
    console.log('They hold all that the old ones held.');
  } else {
    console.log(`This no longer fits them:\n${misfits.map((line) => `  ${line}\n`).join('')}`);
    console.log(`The old tables are kept until you delete them, in\n  ${aside}`);
    console.log(
      'To use them again, end this program, go back to the schema that they were made from, and delete',
    );
    console.log(`  ${tables}\n`);
  }
  renameSync(tables, aside);
  renameSync(successor, tables);
  // Earlier versions of the back end would read this file, and take the new tables for their own.
  rmSync(`${tables}.version`, { force: true });
  // Earlier versions kept the tables from before the last change here.
  rmSync(`${tables}-before`, { recursive: true, force: true });
  if (misfits.length > 0) return;
  // The old tables are renamed first. If their removal breaks off, the rest must not be taken for tables to go back to.
  renameSync(aside, successor);
  rmSync(successor, { recursive: true });
}

export function sqlFiles(folder: string): string[] {
  if (!existsSync(folder)) return [];
  const names = readdirSync(folder).filter((name) => name.endsWith('.sql'));
  return names.sort().map((name) => path.join(folder, name));
}

/**
 * A folder with the tables as they are before anybody uses them, with the platform's and the schema's own records, and with
 * the demo firm's if `source` names their folder.
 */
async function template(source: TablesSource): Promise<string> {
  const platform = await madeOnce(`platform-${hashOf([PLATFORM_SQL, POSTGRES_VERSION])}`, async (folder) => {
    await withPostgres(folder, (postgres) => runFile(postgres, PLATFORM_SQL));
  });
  return madeOnce(fingerprint(source), async (folder) => {
    cpSync(platform, folder, { recursive: true });
    await withPostgres(folder, (postgres) => makeTables(postgres, source));
  });
}

/**
 * Making tables takes seconds and copying them takes none, so those that were made are used again. If two processes make the
 * same tables at the same moment, both use those of the one that ends first.
 */
async function madeOnce(version: string, make: (folder: string) => Promise<void>): Promise<string> {
  const finished = path.join(TEMPLATES, version);
  if (existsSync(finished)) {
    // The new date keeps these tables from being removed as old ones.
    utimesSync(finished, new Date(), new Date());
    return finished;
  }

  removeOldTemplates();
  const unfinished = `${finished}-${randomUUID()}`;
  mkdirSync(unfinished, { recursive: true });
  try {
    await make(unfinished);
    renameSync(unfinished, finished);
  } catch (error) {
    rmSync(unfinished, { recursive: true, force: true });
    if (!existsSync(finished)) throw error;
  }
  return finished;
}

async function makeTables(postgres: PGlite, source: TablesSource): Promise<void> {
  for (const file of [...sqlFiles(source.schema), ...sqlFiles(source.seed)]) {
    await postgres.exec(FRESH_SESSION);
    await runFile(postgres, file);
  }
  await postgres.exec(FRESH_SESSION);
  await postgres.exec('select realtime.watch_tables(); truncate realtime.changes;');
}

async function withPostgres<Result>(
  folder: string,
  work: (postgres: PGlite) => Promise<Result>,
): Promise<Result> {
  const postgres = await openPostgres(folder);
  try {
    return await work(postgres);
  } finally {
    await postgres.close();
  }
}

export async function runFile(postgres: Pick<PGlite, 'exec'>, file: string): Promise<void> {
  await postgres.exec(readFileSync(file, 'utf8')).catch((error: Error) => {
    throw new Error(`${file}: ${error.message}`, { cause: error });
  });
}

async function openPostgres(folder: string): Promise<PGlite> {
  const startParams = [...PGlite.defaultStartParams, '-c', `shared_buffers=${BUFFERS}`];
  startParams.push('-c', `max_stack_depth=${STACK_DEPTH}`);
  const postgres = await PGlite.create(folder, { extensions: EXTENSIONS, startParams });
  endAfterCrash(postgres);
  await postgres.exec(FRESH_SESSION);
  return postgres;
}

/**
 * After a crash, PGlite would go on with the broken engine, and could report writes as done that are lost. Instead, this
 * database refuses everything from then on, and leaves its files as a power cut would.
 */
function endAfterCrash({ Module: engine }: PGlite): void {
  const { _PostgresMainLoopOnce: runOnce, stackRestore } = engine;
  let crash: Error | undefined;
  engine._PostgresMainLoopOnce = () => {
    if (crash) throw crash;
    try {
      runOnce();
    } catch (cause) {
      if ((cause as { status?: number } | undefined)?.status !== REFUSED) {
        const message = `The database has crashed (${cause}). After a new start, all that was saved is there.`;
        crash = Object.assign(new Error(message, { cause }), { code: 'XX000' });
        engine._pgl_run_atexit_funcs = () => {};
        console.error(crash);
      }
      throw cause;
    }
  };
  // PGlite calls this after each error. Only what is thrown here gets through.
  engine.stackRestore = (pointer) => {
    if (crash) throw crash;
    return stackRestore(pointer);
  };
}

function fingerprint({ schema, seed }: TablesSource): string {
  return hashOf([PLATFORM_SQL, POSTGRES_VERSION, ...sqlFiles(schema), ...sqlFiles(seed)]);
}

function hashOf(files: string[]): string {
  const hash = createHash('sha256');
  for (const file of files)
    hash.update(path.basename(file)).update('\0').update(readFileSync(file)).update('\0');
  return hash.digest('hex').slice(0, 16);
}

function removeOldTemplates(): void {
  if (!existsSync(TEMPLATES)) return;
  for (const name of readdirSync(TEMPLATES)) {
    const folder = path.join(TEMPLATES, name);
    const age = Date.now() - (statSync(folder, { throwIfNoEntry: false })?.mtimeMs ?? Date.now());
    if (age > A_DAY) rmSync(folder, { recursive: true, force: true });
  }
}

function readIfThere(file: string): string | null {
  return existsSync(file) ? readFileSync(file, 'utf8') : null;
}
