import { openDatabaseAsync, type SQLiteBindValue } from 'expo-sqlite';

import { createQueue } from '@/lib/state/createQueue';

export type Statement = readonly [sql: string, ...values: SQLiteBindValue[]];

/** A database in a file of the app's own. */
export interface Database {
  read<Row>(...statement: Statement): Promise<Row[]>;
  /** Runs all statements or none, and nothing else in between. Returns how many rows the last statement changed. */
  write(...statements: Statement[]): Promise<number>;
}

/**
 * A connection has only one transaction, so any other statement would become part of it. All databases share the queue, so
 * that a reload of the app can wait for them.
 */
export const inDatabaseTurn = createQueue();

/** Opens the database. The schema runs each time, so it must leave existing tables alone. */
export async function openDatabaseFile(name: string, schema: string): Promise<Database> {
  const file = await openDatabaseAsync(name);
  await file.execAsync(schema);

  async function runAll(statements: Statement[]): Promise<number> {
    let changes = 0;
    for (const [sql, ...values] of statements) changes = (await file.runAsync(sql, values)).changes;
    return changes;
  }

  return {
    read: <Row>(...[sql, ...values]: Statement) => inDatabaseTurn(() => file.getAllAsync<Row>(sql, values)),
    write: (...statements) =>
      inDatabaseTurn(async () => {
        if (statements.length === 1) return runAll(statements);
        await file.execAsync('BEGIN IMMEDIATE');
        try {
          const changes = await runAll(statements);
          await file.execAsync('COMMIT');
          return changes;
        } catch (error) {
          await file.execAsync('ROLLBACK').catch(() => {});
          throw error;
        }
      }),
  };
}
