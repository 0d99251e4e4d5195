interface Entry {
  id: string;
}

export const without = <E extends Entry>(entries: E[], id: string) =>
  entries.filter((entry) => entry.id !== id);

/** With this one, new or corrected. The latest comes first. */
export function withStored<E extends Entry>(entries: E[], stored: E, timeOf: (entry: E) => string): E[] {
  return [stored, ...without(entries, stored.id)].sort(
    (one, other) => Date.parse(timeOf(other)) - Date.parse(timeOf(one)),
  );
}
