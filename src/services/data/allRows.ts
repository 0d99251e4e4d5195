/** The server never answers with more rows at once. */
const PAGE_SIZE = 1000;

/** Reads all rows of a query, page after page. The query must sort its rows, so that none is skipped. */
export async function allRows<Row>(
  readPage: (from: number, to: number) => PromiseLike<{ data: Row[] }>,
): Promise<Row[]> {
  const rows: Row[] = [];
  for (;;) {
    const { data } = await readPage(rows.length, rows.length + PAGE_SIZE - 1);
    rows.push(...data);
    if (data.length < PAGE_SIZE) return rows;
  }
}
