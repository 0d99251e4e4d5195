type Step<Result> = () => Promise<Result>;

/**
 * Runs tasks one after the other, in the order in which they were added. A task that fails doesn't stop the next, and only
 * its caller gets the error.
 */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return function inTurn<Result>(step: Step<Result>): Promise<Result> {
    const result = last.then(step);
    last = result.catch(() => {});
    return result;
  };
}

/** One queue for each name. */
export function createQueues() {
  const queues = new Map<string, ReturnType<typeof createQueue>>();
  return function inTurn<Result>(name: string, step: Step<Result>): Promise<Result> {
    const queue = queues.get(name) ?? createQueue();
    queues.set(name, queue);
    return queue(step);
  };
}
