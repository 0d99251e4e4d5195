import startPostgres from '../../encounters/postgres/start';

/** Starts a PostgreSQL server, and has test files start a firm's server beside the stand-in for the hosted project. */
export default async function start(): Promise<void> {
  await startPostgres();
  process.env.TESTED_BACK_END = 'production';
}
