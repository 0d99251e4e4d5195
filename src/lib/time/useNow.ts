import { useEffect, useState } from 'react';

const MINUTE_MS = 60_000;

/** The present time, brought up to date every `everyMs` while `isWatching`. */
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
