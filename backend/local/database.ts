import { AsyncLocalStorage } from 'node:async_hooks';
import path from 'node:path';

import type { PGlite, Transaction } from '@electric-sql/pglite';

import { isDatabaseFault } from '../server/databaseFault';
import { actAs, type Sql, type Transactions } from '../server/functionBackend';
import type { Identity } from '../server/tokens';
import { hasRoom } from './disk';
import { openTables, runFile, sqlFiles, type TablesSource } from './tables';

const HOURS_OF_A_DEMO_DAY = 6;
/**
 * How many changes may go through the table `realtime.changes` before it is vacuumed. The embedded PostgreSQL doesn't do
 * that by itself, and each request reads this table.
 */
const CHANGES_UNTIL_TIDIED = 1000;

/**
 * A changed row, as the trigger on its table writes it down. Requests that the database sends come as rows of the schema
 * `net`.
 */
export interface RowChange {
  schema: string;
  table: string;
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  record: Record<string, unknown> | null;
  old_record: Record<string, unknown> | null;
  commit_timestamp: string;
}

/**
 * One embedded Postgres. Every piece of work is a transaction of its own, and the rows that it changed are told to the
 * listeners once it has committed.
 */
export class Database implements Transactions {
  readonly #postgres: PGlite;
  readonly #folder: string;
  #untidyChanges = 0;
  readonly #listeners = new Set<(changes: RowChange[]) => void>();
  readonly #running = new AsyncLocalStorage<true>();

  private constructor(postgres: PGlite, folder: string) {
    this.#postgres = postgres;
    this.#folder = folder;
  }

  static async open(folder: string, source: TablesSource): Promise<Database> {
    const database = new Database(await openTables(folder, source), folder);
    await database.#beginDemoDay(path.join(source.seed, 'daily'));
    return database;
  }

  as<Result>(identity: Identity, work: (sql: Sql) => Promise<Result>, headers?: Headers): Promise<Result> {
    return this.#transaction(async (transaction) => {
      await actAs(transaction, identity, headers);
      return work(transaction);
    });
  }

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
    // The embedded PostgreSQL has one connection, so work inside other work would wait for ever.
    if (this.#running.getStore()) throw new Error('Work on the database was started inside other work on it');
    let changes: RowChange[] = [];
    const canWrite = hasRoom(this.#folder);
    const result = await this.#postgres
      .transaction(async (transaction) => {
        if (!canWrite) await transaction.query('set transaction read only');
        const answer = await this.#running.run(true, () => work(transaction));
        if (!canWrite) return answer;
        // Deferred triggers can change rows too, so they run before the changes are read.
        await transaction.exec('set constraints all immediate; reset role');
        changes = (await transaction.query<RowChange>('select * from realtime.take_changes()')).rows;
        return answer;
      })
      .catch((error: unknown) => {
        // Errors are logged, and the values may hold passwords.
        if (isDatabaseFault(error)) Reflect.deleteProperty(error, 'params');
        if (!canWrite && isDatabaseFault(error) && error.code === '25006') {
          Object.assign(error, { code: '53100', message: 'No space left on the disk of the local back end' });
        }
        throw error;
      });
    if (changes.length > 0) {
      for (const listener of this.#listeners) listener(changes);
      this.#tidy(changes.length);
    }
    return result;
  }

  #tidy(changes: number): void {
    this.#untidyChanges += changes;
    if (this.#untidyChanges < CHANGES_UNTIL_TIDIED) return;
    this.#untidyChanges = 0;
    // The request that is being answered doesn't wait for this, only the next one may. It can fail if the database is being
    // closed, and then doesn't matter.
    this.#postgres.exec('vacuum realtime.changes').catch(() => {});
  }

  /** Gives the demo firm new shifts, events and messages if the last ones have grown old. */
  async #beginDemoDay(folder: string): Promise<void> {
    const days = await this.#postgres.query<{ is_recent: boolean }>(
      'select begun_at > now() - make_interval(hours => $1) as is_recent from platform.demo_days',
      [HOURS_OF_A_DEMO_DAY],
    );
    if (days.rows.some((day) => day.is_recent)) return;
    const isFirst = days.rows.length === 0;
    await this.#postgres.transaction(async (transaction) => {
      await transaction.exec('insert into platform.demo_days default values');
      for (const file of sqlFiles(folder)) {
        await transaction.exec('savepoint part');
        try {
          await runFile(transaction, file);
          await transaction.exec('set constraints all immediate; set constraints all deferred');
        } catch (error) {
          if (isFirst) throw error;
          // The file's records build on others that people may have changed since the last demo day.
          await transaction.exec('rollback to part');
          const { message } = ((error as Error).cause ?? error) as Error;
          console.log(
            `Left out of the demo firm's new day, as it doesn't fit what is there: ${path.basename(file)}: ${message}`,
          );
        }
      }
      await transaction.exec('select from realtime.take_changes()');
    });
  }
}
