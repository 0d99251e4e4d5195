import { useRef, useState } from 'react';

/**
 * Runs one task at a time, so that two taps count as one. A task that is started while another runs isn't run, and gives
 * null.
 */
export function useOneAtATime() {
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  async function run<Result>(task: () => Promise<Result>): Promise<Result | null> {
    if (isRunning.current) return null;
    isRunning.current = true;
    setBusy(true);
    try {
      return await task();
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }
  return [isBusy, run] as const;
}
