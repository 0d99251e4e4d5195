import { startPostgresServer } from './server';

/** Starts a PostgreSQL server and makes the database that each test file gets a copy of. */
export default async function startPostgres(): Promise<void> {
  // PostgreSQL looks for deadlocks after this time, and tests should meet them at once.
  const { folder, stop } = await startPostgresServer({ deadlock_timeout: '100ms' });
  // The environment variable reaches the tests' processes. The global one is for `stop.ts`.
  process.env.POSTGRES_FOLDER = folder;
  Object.assign(globalThis, { stopPostgres: stop });
}
