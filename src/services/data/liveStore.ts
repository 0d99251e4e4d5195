import { hashKey } from '@tanstack/react-query';

import type { Feed, LiveChange } from './live';
import { changed, queries, type Read } from './reads';

type Change<Data> = (data: Data) => Data;

interface LiveStoreOptions<Data> extends Pick<Read<Data>, 'name' | 'load' | 'isKept'> {
  feeds: readonly Feed[];
  /** Puts a change into the data. Null if only a load can tell the result. Without `merge` every change causes a load. */
  merge?: (data: Data, change: LiveChange) => Data | null;
}

/** A read for `useLoaded` that single changes keep right, so that a busy evening doesn't load everything again and again. */
export interface LiveStore<Data> extends Read<Data> {
  current(): Data | undefined;
  subscribe(listener: () => void): () => void;
  /** Puts the answer of a write into the data. */
  change(made: Change<Data>): void;
  /**
   * Shows at once what a write will change, and undoes that if the write fails. Applying `made` or `undo` a second time must
   * change nothing more.
   */
  changeAtOnce<Result>(made: Change<Data>, undo: Change<Data>, write: () => Promise<Result>): Promise<Result>;
}

/** Changes that the answer of a running load may not contain yet. */
interface Unheard<Data> {
  /** For each running load, the changes that its answer may lack. */
  sinceLoad: Set<Change<Data>[]>;
  /** Shown, but not written yet. */
  unwritten: Set<Change<Data>>;
}
const unheard = new Map<string, object>();

function unheardOf<Data>(key: string): Unheard<Data> {
  const none: Unheard<Data> = { sinceLoad: new Set(), unwritten: new Set() };
  const held = (unheard.get(key) ?? none) as Unheard<Data>;
  unheard.set(key, held);
  return held;
}

/** Stores with the same name share their data, so a store can be made again wherever it is needed. */
export function liveStore<Data>({
  name,
  load,
  feeds,
  merge,
  isKept,
}: LiveStoreOptions<Data>): LiveStore<Data> {
  const key = hashKey(name);
  const { sinceLoad, unwritten } = unheardOf<Data>(key);
  const find = () => queries.getQueryCache().get<Data>(key);
  const current = () => find()?.state.data;

  function change(made: Change<Data>): void {
    sinceLoad.forEach((changes) => changes.push(made));
    const query = find();
    // Changes only the data. `setQueryData` would also count as a new load, and end a failure.
    if (query?.state.data !== undefined) query.setState({ data: made(query.state.data) });
  }

  return {
    name,
    isKept,
    follows: feeds,
    current,
    subscribe: (listener) =>
      queries.getQueryCache().subscribe(({ type, query }) => {
        if (type === 'updated' && query.queryHash === key) listener();
      }),

    async load() {
      const changes = [...unwritten];
      sinceLoad.add(changes);
      try {
        const loaded = await load();
        return changes.reduce<Data>((data, made) => made(data), loaded);
      } finally {
        sinceLoad.delete(changes);
      }
    },

    take:
      merge &&
      ((live) => {
        const held = current();
        const merged = held === undefined ? held : merge(held, live);
        if (merged === null) return false;
        change((data) => (data === held ? merged : merge(data, live)) ?? loadLater(data));
        return true;
      }),

    change,

    async changeAtOnce(made, undo, write) {
      unwritten.add(made);
      change(made);
      try {
        return await write();
      } catch (error) {
        change(undo);
        throw error;
      } finally {
        unwritten.delete(made);
      }
    },
  };

  function loadLater(data: Data): Data {
    setTimeout(() => changed(...name));
    return data;
  }
}
