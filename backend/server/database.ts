import { AsyncLocalStorage } from 'node:async_hooks';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite, Transaction } from '@electric-sql/pglite';

import { openTables, sqlFiles, type TablesSource } from './tables';
import type { Identity } from './tokens';

const HOURS_OF_A_DEMO_DAY = 6;

export interface Sql {
  query<Row = Record<string, unknown>>(
    text: string,
    values?: unknown[],
  ): Promise<{ rows: Row[]; affectedRows?: number }>;
}

/** What Postgres itself refused. */
export interface DatabaseFault extends Error {
  code: string;
  detail?: string;
  hint?: string;
}

export function isDatabaseFault(error: unknown): error is DatabaseFault {
  return error instanceof Error && 'code' in error && /^[0-9A-Z]{5}$/.test(String(error.code));
}

/** A changed row, as the trigger on every table writes it down. */
export interface RowChange {
  schema: string;
  table: string;
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  record: Record<string, unknown> | null;
  old_record: Record<string, unknown> | null;
  commit_timestamp: string;
}

/**
 * One embedded Postgres. Every piece of work is a transaction of its own, run with the rights of whoever asked, and
 * the rows that it changed are told to the listeners once it has committed.
 */
export class Database {
  readonly #postgres: PGlite;
  readonly #listeners = new Set<(changes: RowChange[]) => void>();
  readonly #running = new AsyncLocalStorage<true>();

  private constructor(postgres: PGlite) {
    this.#postgres = postgres;
  }

  static async open(folder: string, source: TablesSource): Promise<Database> {
    const database = new Database(await openTables(folder, source));
    await database.#beginDemoDay(path.join(source.seed, 'daily'));
    return database;
  }

  /** Runs the work as this caller sees the database; policies and procedures can read the claims. */
  as<Result>(identity: Identity, work: (sql: Sql) => Promise<Result>): Promise<Result> {
    return this.#transaction(async (transaction) => {
      await transaction.query(
        `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)`,
        [identity.role, JSON.stringify(identity.claims)],
      );
      return work(transaction);
    });
  }

  /** Runs the work as the owner of the database: for the services' own tables. */
  asOwner<Result>(work: (sql: Sql) => Promise<Result>): Promise<Result> {
    return this.#transaction(work);
  }

  onChanges(listener: (changes: RowChange[]) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  close(): Promise<void> {
    return this.#postgres.close();
  }

  async #transaction<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result> {
    // There is one connection: the inner work would wait for the outer one for ever.
    if (this.#running.getStore()) throw new Error('Work on the database was started inside other work on it');
    let changes: RowChange[] = [];
    const result = await this.#postgres
      .transaction(async (transaction) => {
        const answer = await this.#running.run(true, () => work(transaction));
        await transaction.query('reset role');
        changes = (await transaction.query<RowChange>('select * from realtime.take_changes()')).rows;
        return answer;
      })
      .catch((error: unknown) => {
        // Errors are logged, and the values may hold passwords.
        if (isDatabaseFault(error)) Reflect.deleteProperty(error, 'params');
        throw error;
      });
    if (changes.length > 0) for (const listener of this.#listeners) listener(changes);
    return result;
  }

  /** The demo firm gets new shifts, events and messages whenever the last ones have grown old. */
  async #beginDemoDay(folder: string): Promise<void> {
    await this.#postgres.transaction(async (transaction) => {
      const recent = await transaction.query(
        `select from platform.demo_days where begun_at > now() - make_interval(hours => $1)`,
        [HOURS_OF_A_DEMO_DAY],
      );
      if (recent.rows.length > 0) return;
      await transaction.query('insert into platform.demo_days default values');
      for (const file of sqlFiles(folder)) await transaction.exec(readFileSync(file, 'utf8'));
      await transaction.query('select from realtime.take_changes()');
    });
  }
}
