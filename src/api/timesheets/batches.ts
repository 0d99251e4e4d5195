/** A longer filter doesn't pass. */
const MAX_IDS = 300;

type Id = string | null | undefined;

export interface Answer<Row> {
  data: Row[] | null;
  error: { message: string } | null;
}

/** What a list of any length refers to. What can't be read is missing: the list shows without it. */
export async function findByIds<Row>(
  ids: readonly Id[],
  read: (ids: string[]) => PromiseLike<Answer<Row>>,
): Promise<Row[]> {
  const distinct = [...new Set(ids.filter((id): id is string => Boolean(id)))];
  const batches = Array.from({ length: Math.ceil(distinct.length / MAX_IDS) }, (_, index) =>
    distinct.slice(index * MAX_IDS, (index + 1) * MAX_IDS),
  );
  const answers = await Promise.all(batches.map((batch) => read(batch)));
  return answers.flatMap(({ data, error }) => {
    if (error) console.warn('[Timesheets] Incomplete entries:', error.message);
    return data ?? [];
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
