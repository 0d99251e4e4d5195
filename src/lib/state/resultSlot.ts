/** Holds the result of an editor until the screen that opened the editor takes it. */
export interface ResultSlot<Result> {
  /** Replaces a result that nobody has taken. */
  set(result: Result): void;
  consume(): Result | null;
  /** Takes the result only when it is the wanted one, and else leaves it for another. */
  consumeIf(isWanted: (result: Result) => boolean): Result | null;
}

export function createResultSlot<Result>(): ResultSlot<Result> {
  let pending: Result | null = null;

  function consumeIf(isWanted: (result: Result) => boolean): Result | null {
    if (pending === null || !isWanted(pending)) return null;
    const result = pending;
    pending = null;
    return result;
  }
  return {
    set: (result) => void (pending = result),
    consume: () => consumeIf(() => true),
    consumeIf,
  };
}
