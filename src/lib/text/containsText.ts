/**
 * A filter for `or()`: rows with the text in one of the columns, in any case. Whatever somebody types only ever
 * matches as text. (With `ilike` a typed star would stand for anything.)
 */
export function containsText(columns: string[], text: string): string {
  const pattern = text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  const quoted = `"${pattern.replace(/["\\]/g, '\\$&')}"`;
  return columns.map((column) => `${column}.imatch.${quoted}`).join(',');
}
