import type { Identity } from '../../server/tokens';
import type { Database, RowChange } from '../database';
import { conditionOf } from './filter';
import { WatchedTables, type WatchedTable } from './tables';

/** The changes that a channel has asked for. */
export interface Binding {
  id: number;
  event: string;
  schema: string;
  table?: string;
  filter?: string;
  /** The columns to send, if not all. */
  select?: string[];
}

export interface Subscriber {
  identity: Identity;
  bindings: Binding[];
  push(event: string, payload: Record<string, unknown>): void;
}

type Row = Record<string, unknown>;

/** Room for 69 ids. The hosted service keeps filters in an index, which takes no longer ones. */
const LONGEST_FILTER = 2590;

/**
 * Tells changed rows, in their order, to those who asked for them and may read them. Nobody's right to read a deleted row can
 * be checked any more, so all who asked hear of it.
 */
export class ChangeFeed {
  readonly #database: Database;
  readonly #tables: WatchedTables;
  #last: Promise<void> = Promise.resolve();

  constructor(database: Database) {
    this.#database = database;
    this.#tables = new WatchedTables(database);
  }

  tell(changes: RowChange[], subscribers: Iterable<Subscriber>): void {
    const listening = [...subscribers].filter(({ bindings }) =>
      bindings.some((binding) => changes.some((change) => concerns(binding, change))),
    );
    if (listening.length > 0) void this.#afterTheLast(() => this.#deliver(changes, listening));
  }

  /** Why these changes cannot be followed, or null when they can. */
  async check(bindings: Binding[], identity: Identity): Promise<string | null> {
    let fault: string | null = null;
    await this.#afterTheLast(async () => {
      for (const binding of bindings) fault ??= await this.#faultOf(binding, identity);
    });
    return fault;
  }

  /** Runs work after all earlier work has ended, so that nobody hears of a later change first. */
  #afterTheLast(work: () => Promise<void>): Promise<void> {
    this.#last = this.#last.then(work).catch((error) => console.error('Changed rows were not told', error));
    return this.#last;
  }

  async #faultOf(
    { event, schema, table: name, filter }: Binding,
    identity: Identity,
  ): Promise<string | null> {
    if (!['*', 'INSERT', 'UPDATE', 'DELETE'].includes(event)) return `invalid event ${event}`;
    if (isAny(name)) return filter ? 'a filter needs a table' : null;
    const table = await this.#tables.find(schema, name);
    if (!table) return 'Realtime is not enabled for this table';
    if (filter && filter.length > LONGEST_FILTER) return 'the filter is too long';
    try {
      await this.#select([{ number: 0, record: {} }], table, filter, identity);
      return null;
    } catch (error) {
      return (error as Error).message;
    }
  }

  async #deliver(changes: RowChange[], subscribers: Subscriber[]): Promise<void> {
    const told = this.#toldOnce(changes);
    for (const [number, change] of changes.entries()) {
      const table = await this.#tables.find(change.schema, change.table);
      if (!table) continue;
      for (const subscriber of subscribers) {
        for (const binding of subscriber.bindings.filter((candidate) => concerns(candidate, change))) {
          const isDeleted = change.type === 'DELETE';
          if ((await told(table, isDeleted, binding.filter, subscriber.identity)).has(number)) {
            const data = dataOf(change, table, binding, subscriber.identity);
            subscriber.push('postgres_changes', { ids: [binding.id], data });
          }
        }
      }
    }
  }

  /** Finds the changes that somebody is told, with one query for all changed rows of a table, and one for all deleted ones. */
  #toldOnce(changes: RowChange[]) {
    const answers = new Map<string, Promise<Set<number>>>();
    return (table: WatchedTable, areDeleted: boolean, filter: string | undefined, identity: Identity) => {
      const key = JSON.stringify([table.schema, table.name, areDeleted, filter, identity]);
      const known = answers.get(key);
      if (known) return known;
      const rows = changes.flatMap(({ schema, table: name, type, record, old_record: old }, number) =>
        schema === table.schema && name === table.name && (type === 'DELETE') === areDeleted
          ? [{ number, record: record ?? old! }]
          : [],
      );
      const answer = this.#select(rows, table, filter, identity, areDeleted).catch(() => new Set<number>());
      answers.set(key, answer);
      return answer;
    };
  }

  async #select(
    rows: { number: number; record: Row }[],
    table: WatchedTable,
    filter: string | undefined,
    identity: Identity,
    areDeleted = false,
  ): Promise<Set<number>> {
    const key = table.columns.filter(({ isKey }) => isKey);
    // A filter by a column that isn't known any more fails, and so lets no deleted row pass. So does one by a column that the
    // asker may not read.
    const known = areDeleted && !table.keepsOldRow ? key : table.columns;
    const columns = known.filter(({ readers }) => readers.includes(identity.role));
    const { sql: passes, values } = filter
      ? conditionOf(filter, { ...table, columns })
      : { sql: 'true', values: [] };
    const isSame = key.length
      ? key.map(({ quoted }) => `kept.${quoted} = changed.${quoted}`).join(' and ')
      : 'to_jsonb(kept) = to_jsonb(changed)';
    const found = await this.#database.as(identity, (sql) =>
      sql.query<{ number: number }>(
        `select (told ->> 'number')::int as number
         from jsonb_array_elements($1) told, jsonb_populate_record(null::${table.sqlName}, told -> 'record') changed
         where ${passes} and (${areDeleted} or exists (select from ${table.sqlName} kept where ${isSame}))`,
        [JSON.stringify(rows), ...values],
      ),
    );
    return new Set(found.rows.map((row) => row.number));
  }
}

function concerns(binding: Binding, change: RowChange): boolean {
  return (
    (binding.event === '*' || binding.event === change.type) &&
    (binding.schema === '*' || binding.schema === change.schema) &&
    (isAny(binding.table) || binding.table === change.table)
  );
}

function isAny(table: string | undefined): table is undefined {
  return table === undefined || table === '' || table === '*';
}

function dataOf(change: RowChange, table: WatchedTable, { select }: Binding, { role }: Identity): Row {
  const readable = table.columns.filter(({ readers }) => readers.includes(role)).map(({ name }) => name);
  const isSent = (name: string) => readable.includes(name) && (!select?.length || select.includes(name));
  const key = table.columns.filter(({ isKey }) => isKey).map(({ name }) => name);
  const tellsOldRow = table.keepsOldRow && (change.type === 'UPDATE' || !table.hasPolicies);
  const isToldOfOld = (name: string) => key.includes(name) || (tellsOldRow && readable.includes(name));
  return {
    schema: change.schema,
    table: change.table,
    commit_timestamp: change.commit_timestamp,
    type: change.type,
    columns: table.columns.filter(({ name }) => isSent(name)).map(({ name, type }) => ({ name, type })),
    ...(change.record && { record: pick(change.record, isSent) }),
    ...(change.old_record && { old_record: pick(change.old_record, isToldOfOld) }),
    errors: null,
  };
}

function pick(row: Row, isWanted: (name: string) => boolean): Row {
  return Object.fromEntries(Object.entries(row).filter(([name]) => isWanted(name)));
}
