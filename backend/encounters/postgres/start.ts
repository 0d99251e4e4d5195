import { startPostgresServer } from './server';

/** Starts a PostgreSQL server and makes the database that each test file gets a copy of. */
export default async function startPostgres(): Promise<void> {
  // Who blocks whom should show at once.
  const { folder, stop } = await startPostgresServer({ deadlock_timeout: '100ms' });
  // The first reaches the tests' processes, the second is for `stop.ts`.
  process.env.POSTGRES_FOLDER = folder;
  Object.assign(globalThis, { stopPostgres: stop });
}
