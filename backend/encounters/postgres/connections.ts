import type { Database, Sql } from '../../server/database';
import type { Identity } from '../../server/tokens';
import { Session } from './session';

/** Gives the back end's services a database on a PostgreSQL server. It reports no changed rows. */
export class Connections implements Pick<Database, 'as' | 'asOwner'> {
  readonly #idle: Session[] = [];

  constructor(
    readonly folder: string,
    readonly name: string,
  ) {}

  as<Result>(identity: Identity, work: (sql: Sql) => Promise<Result>, headers?: Headers): Promise<Result> {
    return this.asOwner(async (sql) => {
      await sql.query(
        `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
           set_config('request.headers', $3, true)`,
        [identity.role, JSON.stringify(identity.claims), JSON.stringify(Object.fromEntries(headers ?? []))],
      );
      return work(sql);
    });
  }

  async asOwner<Result>(work: (sql: Sql) => Promise<Result>): Promise<Result> {
    const session = this.#idle.pop() ?? (await Session.open(this.folder, 'postgres', this.name));
    try {
      await session.run('begin');
      const result = await work(session);
      await session.run('commit');
      return result;
    } catch (error) {
      await session.run('rollback');
      throw error;
    } finally {
      this.#idle.push(session);
    }
  }

  async close(): Promise<void> {
    await Promise.all(this.#idle.map((session) => session.close()));
  }
}
