type Step<Result> = () => Promise<Result>;

/** Lets one step follow the other, as they were asked for. A step that fails holds up none, and only its caller hears of it. */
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
