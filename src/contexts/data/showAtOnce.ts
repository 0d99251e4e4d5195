import { changed, queries, type Read } from '@/services/data/reads';

/** Shows what a write will change before the server has answered, and takes it back when the write fails. */
export async function showAtOnce<Data, Result>(
  { name }: Read<Data>,
  change: (data: Data) => Data,
  write: () => Promise<Result>,
): Promise<Result> {
  const before = queries.getQueryData<Data>(name);
  const updatedAt = queries.getQueryState(name)?.dataUpdatedAt;
  const shown =
    before === undefined ? before : queries.setQueryData<Data>(name, () => change(before), { updatedAt });
  // What was asked for before the write doesn't know of it.
  if (before !== undefined) void queries.cancelQueries({ queryKey: name, exact: true });
  try {
    return await write();
  } catch (error) {
    if (before !== undefined && queries.getQueryData(name) === shown) {
      queries.setQueryData<Data>(name, () => before, { updatedAt });
    }
    changed(...name);
    throw error;
  }
}
