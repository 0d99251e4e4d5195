/** A longer filter doesn't pass. */
const MAX_IDS = 200;

export type MaybeId = string | null | undefined;

/** Reads what a list of any length refers to, each of them once. Fails when a part of it can't be read. */
export async function inBatches<Row>(
  ids: readonly MaybeId[],
  read: (ids: string[]) => PromiseLike<{ data: Row[] }>,
): Promise<Row[]> {
  const distinct = [...new Set(ids.filter((id): id is string => Boolean(id)))];
  const batches = Array.from({ length: Math.ceil(distinct.length / MAX_IDS) }, (_, index) =>
    distinct.slice(index * MAX_IDS, (index + 1) * MAX_IDS),
  );
  const answers = await Promise.all(batches.map((batch) => read(batch)));
  return answers.flatMap(({ data }) => data);
}
