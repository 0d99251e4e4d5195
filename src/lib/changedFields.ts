/** The fields whose value differs from before, with their new value: null where a field is gone. */
export function changedFields<Fields extends object>(before: Fields, now: Fields): Partial<Fields> {
  const [old, current] = [new Map(Object.entries(before)), new Map(Object.entries(now))];
  const names = [...new Set([...old.keys(), ...current.keys()])].filter(
    (name) => JSON.stringify(old.get(name) ?? null) !== JSON.stringify(current.get(name) ?? null),
  );
  return Object.fromEntries(names.map((name) => [name, current.get(name) ?? null])) as Partial<Fields>;
}

/** The columns that a form must write again, because a field that they are made of has changed. */
export function writtenAnew<Written extends object, Entry extends object>(
  all: Written,
  madeOf: Record<keyof Written, readonly (keyof Entry)[]>,
  changed: Partial<Entry>,
): Partial<Written> {
  const isChanged = ([name]: [string, unknown]) =>
    madeOf[name as keyof Written].some((field) => field in changed);
  return Object.fromEntries(Object.entries(all).filter(isChanged)) as Partial<Written>;
}

/** The current record with the changes that somebody made to an earlier state of it. */
export const laidOver = <Fields extends object>(now: Fields, before: Fields, changed: Fields): Fields => ({
  ...now,
  ...changedFields(before, changed),
});
