import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

const MINUTE_MS = 60_000;

/** The present time, brought up to date every `everyMs` while `isWatching`, and when the app comes to the front. */
export function useNow(isWatching = true, everyMs = MINUTE_MS): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isWatching) return;
    const tick = () => setNow(Date.now());
    const timer = setInterval(tick, everyMs);
    // Timers stand still while the phone sleeps.
    const listener = AppState.addEventListener('change', tick);
    tick();
    return () => {
      clearInterval(timer);
      listener.remove();
    };
  }, [isWatching, everyMs]);
  return now;
}
