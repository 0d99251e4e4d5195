/** "1 shift" and "2 shifts"; "replies" must be given. */
export function countOf(count: number, one: string, many = `${one}s`): string {
  return `${count} ${count === 1 ? one : many}`;
}
