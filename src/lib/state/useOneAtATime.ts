import { useRef, useState } from 'react';

/** Null for what is asked while another still runs: two taps are one. */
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
