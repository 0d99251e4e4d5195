import { hashKey } from '@tanstack/react-query';

import { changed, queries, type Read } from '@/services/data/reads';

interface Change {
  make: (data: unknown) => unknown;
  again: boolean;
}

/** What shows while writes are under way: the data as it was last read, with the changes of these writes. */
interface Changed {
  read: unknown;
  updatedAt: number | undefined;
  changes: Change[];
  shown: unknown;
  unfollow: () => void;
}

const underWay = new Map<string, Changed>();

/**
 * Shows what a write will change before the server has answered, and takes it back if the write fails. If the data is loaded
 * again meanwhile, the shown change is dropped, unless it can be made `again` without harm, as with the order of a list.
 */
export async function showAtOnce<Data, Result>(
  { name }: Read<Data>,
  change: (data: Data) => Data,
  write: () => Promise<Result>,
  { again = false } = {},
): Promise<Result> {
  const own: Change = { make: (data) => change(data as Data), again };
  const held = changedOf(name);
  if (held) {
    held.changes.push(own);
    show(name, held);
    // A load that began before the write doesn't know of it.
    void queries.cancelQueries({ queryKey: name, exact: true });
  }
  try {
    const result = await write();
    if (held?.changes.includes(own)) held.read = own.make(held.read);
    return result;
  } catch (error) {
    if (held?.changes.includes(own)) {
      held.changes = held.changes.filter((other) => other !== own);
      if (queries.getQueryData(name) === held.shown) show(name, held);
    }
    changed(...name);
    throw error;
  } finally {
    if (held) end(name, held, own);
  }
}

function changedOf(name: Read<unknown>['name']): Changed | undefined {
  const key = hashKey(name);
  const held = underWay.get(key);
  const read = queries.getQueryData(name);
  if (held && held.shown === read) return held;
  // Something else has changed the shown data since.
  held?.unfollow();
  if (read === undefined) return undefined;
  const begun: Changed = {
    read,
    updatedAt: queries.getQueryState(name)?.dataUpdatedAt,
    changes: [],
    shown: read,
    unfollow: onEachLoad(name, () => {
      begun.read = queries.getQueryData(name);
      begun.updatedAt = queries.getQueryState(name)?.dataUpdatedAt;
      begun.changes = begun.changes.filter(({ again }) => again);
      begun.shown = begun.read;
      if (begun.changes.length > 0) show(name, begun);
    }),
  };
  underWay.set(key, begun);
  return begun;
}

function show(name: Read<unknown>['name'], held: Changed): void {
  const data = held.changes.reduce((before, { make }) => make(before), held.read);
  held.shown = queries.setQueryData(name, () => data, { updatedAt: held.updatedAt });
}

function end(name: Read<unknown>['name'], held: Changed, own: Change): void {
  held.changes = held.changes.filter((other) => other !== own);
  if (held.changes.length > 0) return;
  held.unfollow();
  if (underWay.get(hashKey(name)) === held) underWay.delete(hashKey(name));
}

function onEachLoad(name: Read<unknown>['name'], then: () => void): () => void {
  return queries.getQueryCache().subscribe((event) => {
    const isLoaded = event.type === 'updated' && event.action.type === 'success' && !event.action.manual;
    if (isLoaded && event.query.queryHash === hashKey(name)) then();
  });
}
