import { useEffect, useState } from 'react';

const MINUTE_MS = 60_000;

/** The present time, each minute (or so) anew for as long as something on the screen depends on it. */
export function useNow(isWatching = true, everyMs = MINUTE_MS): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isWatching) return;
    const tick = () => setNow(Date.now());
    const timer = setInterval(tick, everyMs);
    tick();
    return () => clearInterval(timer);
  }, [isWatching, everyMs]);
  return now;
}
