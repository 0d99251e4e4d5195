import { inBatches, type MaybeId } from '@/services/data/inBatches';

export interface Answer<Row> {
  data: Row[] | null;
  error: { message: string } | null;
}

/** What a list of any length refers to. What can't be read is missing: the list shows without it. */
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

interface Page<Row> {
  data: Row[];
  count: number | null;
}

/** The service cuts long answers off: asks on until all rows are there. */
export async function readAllRows<Row>(readFrom: (first: number) => PromiseLike<Page<Row>>): Promise<Row[]> {
  const rows: Row[] = [];
  for (;;) {
    const { data, count } = await readFrom(rows.length);
    rows.push(...data);
    if (data.length === 0 || rows.length >= (count ?? 0)) return rows;
  }
}
