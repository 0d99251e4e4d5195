const last = new Map<string, Promise<unknown>>();

/** What has the same name runs one after another. */
export function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const result = (last.get(name) ?? Promise.resolve()).then(run);
  last.set(
    name,
    result.catch(() => {}),
  );
  return result;
}
