/** What a long list draws one below the other: a heading, or as many items as stand side by side. */
export type ListLine<Item> =
  | { key: string; heading: string }
  | { key: string; items: readonly Item[]; isFirst: boolean; isLast: boolean };

interface Layout<Item> {
  keyOf: (item: Item) => string;
  columns: number;
  /** Items that follow each other and have the same heading stand below it together. An empty heading isn't drawn. */
  headingOf?: (item: Item) => string;
}

export function listLines<Item>(
  items: readonly Item[],
  { keyOf, columns, headingOf }: Layout<Item>,
): ListLine<Item>[] {
  const lines: ListLine<Item>[] = [];
  for (const group of groupsOf(items, headingOf)) {
    const first = group.items[0]!;
    if (group.heading) lines.push({ key: `heading ${keyOf(first)}`, heading: group.heading });
    for (let start = 0; start < group.items.length; start += columns) {
      const side = group.items.slice(start, start + columns);
      const isLast = start + columns >= group.items.length;
      lines.push({ key: keyOf(side[0]!), items: side, isFirst: start === 0, isLast });
    }
  }
  return lines;
}

function groupsOf<Item>(items: readonly Item[], headingOf?: (item: Item) => string) {
  const groups: { heading?: string; items: Item[] }[] = [];
  for (const item of items) {
    const heading = headingOf?.(item);
    const last = groups.at(-1);
    if (last && last.heading === heading) last.items.push(item);
    else groups.push({ heading, items: [item] });
  }
  return groups;
}
