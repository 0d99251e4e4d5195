import { createQueue } from '@/lib/state/createQueue';

const queues = new Map<string, ReturnType<typeof createQueue>>();

/** What has the same name runs one after another. */
export function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const queue = queues.get(name) ?? createQueue();
  queues.set(name, queue);
  return queue(run);
}
