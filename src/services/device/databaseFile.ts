import { openDatabaseAsync, type SQLiteBindValue } from 'expo-sqlite';

import { createQueue } from '@/lib/state/createQueue';

export type Statement = readonly [sql: string, ...values: SQLiteBindValue[]];

/** A file of rows that the app keeps for itself. */
export interface Database {
  read<Row>(...statement: Statement): Promise<Row[]>;
  /** All of them or none, with nothing else in between. Tells how many rows the last one changed. */
  write(...statements: Statement[]): Promise<number>;
}

/** The schema runs each time, so it must leave alone what is there. */
export async function openDatabaseFile(name: string, schema: string): Promise<Database> {
  const file = await openDatabaseAsync(name);
  await file.execAsync(schema);
  /** One connection has one transaction, which anything else would slip into. */
  const inTurn = createQueue();

  async function runAll(statements: Statement[]): Promise<number> {
    let changes = 0;
    for (const [sql, ...values] of statements) changes = (await file.runAsync(sql, values)).changes;
    return changes;
  }

  return {
    read: <Row>(...[sql, ...values]: Statement) => inTurn(() => file.getAllAsync<Row>(sql, values)),
    write: (...statements) =>
      inTurn(async () => {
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
