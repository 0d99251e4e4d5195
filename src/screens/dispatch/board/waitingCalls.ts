import type { BoardRows } from '@/contexts/dispatch/board';
import type { LiveStore } from '@/services/data/liveStore';

const HEARD_AFTER_MS = 20_000;

/**
 * Rings when a call has had no unit for 20 seconds. Most calls get a unit in time, so that a busy night stays quiet. The
 * returned function ends this.
 */
export function ringForWaiting(
  { current, subscribe }: Pick<LiveStore<BoardRows>, 'current' | 'subscribe'>,
  ring: () => void,
): () => void {
  /** The alarms by the ids of their calls. Calls that came together share one alarm. */
  let alarms = new Map<string, ReturnType<typeof setTimeout>>();

  function follow(calls: BoardRows['incidents'] = []) {
    const waiting = calls.filter(({ status }) => status === 'Pending');
    const isNew = waiting.some(({ id }) => !alarms.has(id));
    const next = isNew ? setTimeout(ring, HEARD_AFTER_MS) : undefined;
    const held = new Map(waiting.map(({ id }) => [id, (alarms.get(id) ?? next)!]));
    const needed = new Set(held.values());
    alarms.forEach((alarm) => needed.has(alarm) || clearTimeout(alarm));
    alarms = held;
  }

  const leave = subscribe(() => follow(current()?.incidents));
  follow(current()?.incidents);
  return () => {
    leave();
    follow();
  };
}
