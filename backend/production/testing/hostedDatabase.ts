import type { RowChange } from '../../local/database';
import { Connections } from '../connections';

const LOOK_EVERY_MS = 50;

/** The hosted project's database, for those who offer its services: they also hear of the rows that others have changed. */
export class HostedDatabase extends Connections {
  readonly #listeners = new Set<(changes: RowChange[]) => void>();
  #looking = Promise.resolve();
  readonly #timer = setInterval(() => {
    this.#looking = this.#looking.then(() => this.#look());
  }, LOOK_EVERY_MS);

  onChanges(listener: (changes: RowChange[]) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  async close(): Promise<void> {
    clearInterval(this.#timer);
    await this.#looking;
    await super.close();
  }

  async #look(): Promise<void> {
    const { rows } = await this.asOwner((sql) =>
      sql.query<RowChange>('select * from realtime.take_changes()'),
    );
    if (rows.length > 0) for (const listener of this.#listeners) listener(rows);
  }
}
