/** A filter with more ids is too long for one request. */
const MAX_IDS = 200;

export type MaybeId = string | null | undefined;

/** Reads the records with these ids, each once, in as many requests as it takes. Fails when one of the requests does. */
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
