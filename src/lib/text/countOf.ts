/** Such as "1 shift" or "2 shifts". An irregular plural, such as "replies", must be given. */
export function countOf(count: number, one: string, many = `${one}s`): string {
  return `${count} ${count === 1 ? one : many}`;
}

/** "Review (3)", or the label alone while there is nothing to count. */
export function withCount(label: string, count = 0): string {
  return count > 0 ? `${label} (${count})` : label;
}
