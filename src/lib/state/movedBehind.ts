/** The list with one item behind another, or at the top. */
export function movedBehind<Item>(items: readonly Item[], moved: Item, after: Item | null): Item[] {
  const others = items.filter((item) => item !== moved);
  others.splice(after === null ? 0 : others.indexOf(after) + 1, 0, moved);
  return others;
}
