import { inBatches, type MaybeId } from '@/services/data/inBatches';

interface Answer<Row> {
  data: Row[] | null;
  error: { message: string } | null;
}

/** Finds the records that a list of any length refers to. The list is shown without those that can't be read. */
export async function findByIds<Row>(
  ids: readonly MaybeId[],
  read: (ids: string[]) => PromiseLike<Answer<Row>>,
): Promise<Row[]> {
  return inBatches(ids, async (some) => {
    const { data, error } = await read(some);
    if (error) console.warn('[Timesheets] Incomplete entries:', error.message);
    return { data: data ?? [] };
  });
}
