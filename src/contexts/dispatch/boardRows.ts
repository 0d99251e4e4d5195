interface StoredRow {
  id: string;
  updated_at: string;
}

const isOlder = (row: Partial<StoredRow>, than: StoredRow) =>
  row.updated_at !== undefined && Date.parse(row.updated_at) < Date.parse(than.updated_at);

/**
 * The rows with one of them changed; the others stay the very same. News that was overtaken on its way changes nothing,
 * and a column that is missing keeps its value.
 */
export function withChanged<Row extends StoredRow>(rows: Row[], row: Partial<Row> & { id: string }): Row[] {
  const held = rows.find(({ id }) => id === row.id);
  if (!held || isOlder(row, held)) return rows;
  return rows.map((one) => (one === held ? { ...held, ...row } : one));
}

/** What was read anew. Rows that are as before, or are newer here, stay the very same. */
export function withLoaded<Row extends StoredRow>(rows: Row[], loaded: Row[]): Row[] {
  const before = new Map(rows.map((row) => [row.id, row]));
  return loaded.map((row) => {
    const held = before.get(row.id);
    return held && (isOlder(row, held) || isSame(row, held)) ? held : row;
  });
}

/** Live rows come with their columns in another order than those that are read. */
function isSame<Row extends object>(one: Row, other: Row): boolean {
  return (Object.keys(one) as (keyof Row)[]).every(
    (column) =>
      one[column] === other[column] || JSON.stringify(one[column]) === JSON.stringify(other[column]),
  );
}
