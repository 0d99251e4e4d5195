interface StoredRow {
  id: string;
  updated_at: string;
}

/**
 * Puts a changed row among the others, which stay the very same objects. A change that is older than the row on the board is
 * ignored, and a column that is missing keeps its value.
 */
export function withChanged<Row extends StoredRow>(rows: Row[], row: Partial<Row> & { id: string }): Row[] {
  const held = rows.find(({ id }) => id === row.id);
  const isOlder =
    row.updated_at !== undefined && Date.parse(row.updated_at) < Date.parse(held?.updated_at ?? '');
  return isOlder ? rows : rows.map((one) => (one === held ? { ...held, ...row } : one));
}
