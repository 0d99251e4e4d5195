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
  const before = queries.getQueryData<Data>(name);
  const updatedAt = queries.getQueryState(name)?.dataUpdatedAt;
  const shown =
    before === undefined ? before : queries.setQueryData<Data>(name, () => change(before), { updatedAt });
  // What was asked for before the write doesn't know of it.
  if (before !== undefined) void queries.cancelQueries({ queryKey: name, exact: true });
  const unfollow = again ? changeEachLoad(name, change) : undefined;
  try {
    return await write();
  } catch (error) {
    if (before !== undefined && queries.getQueryData(name) === shown) {
      queries.setQueryData<Data>(name, () => before, { updatedAt });
    }
    changed(...name);
    throw error;
  } finally {
    unfollow?.();
  }
}

function changeEachLoad<Data>(name: Read<Data>['name'], change: (data: Data) => Data): () => void {
  return queries.getQueryCache().subscribe((event) => {
    const isLoaded = event.type === 'updated' && event.action.type === 'success' && !event.action.manual;
    if (!isLoaded || event.query.queryHash !== hashKey(name)) return;
    const updatedAt = event.query.state.dataUpdatedAt;
    queries.setQueryData<Data>(name, (data) => data && change(data), { updatedAt });
  });
}
