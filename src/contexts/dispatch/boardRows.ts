interface StoredRow {
  id: string;
  updated_at: string;
}

/**
 * The rows with one of them changed; the others stay the very same. News that was overtaken on its way changes nothing,
 * and a column that is missing keeps its value.
 */
export function withChanged<Row extends StoredRow>(rows: Row[], row: Partial<Row> & { id: string }): Row[] {
  const held = rows.find(({ id }) => id === row.id);
  const isOlder =
    row.updated_at !== undefined && Date.parse(row.updated_at) < Date.parse(held?.updated_at ?? '');
  return isOlder ? rows : rows.map((one) => (one === held ? { ...held, ...row } : one));
}
