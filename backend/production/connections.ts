import { Pool, types, type PoolClient } from 'pg';

import { actAs, type Sql, type Transactions } from '../server/functionBackend';
import { FunctionFailure } from '../server/functions/call';
import type { Identity } from '../server/tokens';

const MOST = 20;
const LONGEST_WAIT_MS = 10_000;
/** A connection that is lost without a word would otherwise hold its request for ever. */
const LONGEST_QUERY_MS = 60_000;

/** Functions get the same values as from the embedded PostgreSQL of the local back end. */
const PARSERS = new Map<number, (text: string) => unknown>([
  [types.builtins.INT8, Number],
  // Midnight UTC.
  [types.builtins.DATE, (text) => new Date(text)],
  [types.builtins.INTERVAL, String],
]);

/** Connections to a PostgreSQL server, or to a pooler that gives each transaction another one. */
export class Connections implements Transactions {
  readonly #pool: Pool;

  /** Without `sslmode=disable` in its address, connections are encrypted. */
  constructor(address: string) {
    const url = new URL(address);
    const isOpen = url.searchParams.get('sslmode') === 'disable';
    url.searchParams.delete('sslmode');
    this.#pool = new Pool({
      connectionString: url.href,
      // No public authority has signed the pooler's certificate.
      ssl: isOpen ? false : { rejectUnauthorized: false },
      max: MOST,
      connectionTimeoutMillis: LONGEST_WAIT_MS,
      keepAlive: true,
      query_timeout: LONGEST_QUERY_MS,
      types: { getTypeParser: (type, format) => PARSERS.get(type) ?? types.getTypeParser(type, format) },
    });
    // The pool listens for errors only while nobody uses a connection, and an error that nobody hears ends the process.
    this.#pool.on('connect', (client) => client.on('error', () => {}));
    this.#pool.on('error', (error) => console.error('A connection to the database was lost:', error.message));
  }

  as<Result>(identity: Identity, work: (sql: Sql) => Promise<Result>, headers?: Headers): Promise<Result> {
    return this.asOwner(async (sql) => {
      await actAs(sql, identity, headers);
      return work(sql);
    });
  }

  async asOwner<Result>(work: (sql: Sql) => Promise<Result>): Promise<Result> {
    const client = await this.#pool.connect().catch(failAsUnreachable);
    try {
      await client.query('begin');
      const result = await work(sqlOf(client));
      const { command } = await client.query('commit');
      // PostgreSQL answers so if the work has caught an error of a query and gone on.
      if (command === 'ROLLBACK') throw new Error('The transaction had failed before its end');
      client.release();
      return result;
    } catch (error) {
      const isLost = await client.query('rollback').then(
        () => false,
        () => true,
      );
      client.release(isLost);
      return isLost ? failAsUnreachable(error) : Promise.reject(error);
    }
  }

  close(): Promise<void> {
    return this.#pool.end();
  }
}

/** The app takes this for a lost answer: what was asked may have been done. */
function failAsUnreachable(error: unknown): never {
  console.error('The database can’t be reached:', error);
  throw new FunctionFailure(503, 'The server can’t reach its database. Please try again.');
}

function sqlOf(client: PoolClient): Sql {
  return {
    async query<Row>(text: string, values?: unknown[]) {
      const { rows, rowCount } = await client.query(text, values);
      return { rows: rows as Row[], affectedRows: rowCount ?? undefined };
    },
  };
}
