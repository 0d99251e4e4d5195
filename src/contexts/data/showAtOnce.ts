import { hashKey } from '@tanstack/react-query';

import { changed, queries, type Read } from '@/services/data/reads';

/**
 * Shows what a write will change before the server has answered, and takes it back when the write fails. What can be changed
 * `again` without harm, such as an order, stays so when somebody else's change is read meanwhile.
 */
export async function showAtOnce<Data, Result>(
  { name }: Read<Data>,
  change: (data: Data) => Data,
  write: () => Promise<Result>,
  { again = false } = {},
): Promise<Result> {
  let last = showChanged(name, change);
  // What was asked for before the write doesn't know of it.
  if (last) void queries.cancelQueries({ queryKey: name, exact: true });
  const unfollow = again ? onEachLoad(name, () => (last = showChanged(name, change))) : undefined;
  try {
    return await write();
  } catch (error) {
    if (last && queries.getQueryData(name) === last.shown) {
      const { before, updatedAt } = last;
      queries.setQueryData<Data>(name, () => before, { updatedAt });
    }
    changed(...name);
    throw error;
  } finally {
    unfollow?.();
  }
}

function showChanged<Data>(name: Read<Data>['name'], change: (data: Data) => Data) {
  const before = queries.getQueryData<Data>(name);
  if (before === undefined) return undefined;
  const updatedAt = queries.getQueryState(name)?.dataUpdatedAt;
  return { before, updatedAt, shown: queries.setQueryData<Data>(name, () => change(before), { updatedAt }) };
}

function onEachLoad(name: Read<unknown>['name'], then: () => void): () => void {
  return queries.getQueryCache().subscribe((event) => {
    const isLoaded = event.type === 'updated' && event.action.type === 'success' && !event.action.manual;
    if (isLoaded && event.query.queryHash === hashKey(name)) then();
  });
}
