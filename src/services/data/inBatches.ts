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

/** Rows by their legacy id. The kind names them if they can't be read. */
export async function byLegacyId<Row extends { bubble_id: string | null }>(
  ids: readonly MaybeId[],
  kind: string,
  read: (ids: string[]) => PromiseLike<{ data: Row[] | null; error: { message: string } | null }>,
): Promise<Map<MaybeId, Row>> {
  const rows = await inBatches(ids, async (some) => {
    const { data, error } = await read(some);
    if (error || !data) throw new Error(`${kind} resolution failed: ${error?.message}`);
    return { data };
  });
  return new Map(rows.map((row) => [row.bubble_id, row]));
}
