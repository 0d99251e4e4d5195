import { useRef, useState } from 'react';

/**
 * Runs one task at a time, so that two taps count as one. A task that is started while another runs isn't run, and gives
 * null. Where each thing in a list has tasks of its own, `thing` is its id.
 */
export function useOneAtATime() {
  const running = useRef(new Set<string>());
  const [isBusy, setBusy] = useState(false);
  async function run<Result>(task: () => Promise<Result>, thing = ''): Promise<Result | null> {
    if (running.current.has(thing)) return null;
    running.current.add(thing);
    setBusy(true);
    try {
      return await task();
    } finally {
      running.current.delete(thing);
      setBusy(running.current.size > 0);
    }
  }
  return [isBusy, run] as const;
}
