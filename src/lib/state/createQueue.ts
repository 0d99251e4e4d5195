/** Lets one step follow the other, as they were asked for. A step that fails holds up none, and only its caller hears of it. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
    const result = last.then(step);
    last = result.catch(() => {});
    return result;
  };
}
