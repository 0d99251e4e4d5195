import { createContext, useCallback, useContext, useEffect, useLayoutEffect, useState } from 'react';

/** A component calls this when its first load begins, and the returned function when the load has succeeded or failed. */
type Await = () => () => void;

export const Awaiting = createContext<Await | null>(null);

/** Lets a surrounding `Awaiting` wait for this component's data, too. */
export function useAwaited(isAwaited: boolean): void {
  const begin = useContext(Awaiting);
  useLayoutEffect(() => (isAwaited ? begin?.() : undefined), [isAwaited, begin]);
}

/** How long nothing may load before the page counts as settled, since one answer may lead to another load. */
const QUIET_MS = 100;
/**
 * When a page counts as settled in any case: on a bad signal, seeing something matters more than whether parts still move.
 */
const PATIENCE_MS = 1_500;

/**
 * Whether all reads below an `Awaiting` with this value have had their first answer, or have taken too long. Once true, it
 * stays true.
 */
export function useSettled(): [isSettled: boolean, begin: Await] {
  const [awaited, setAwaited] = useState(0);
  const [isSettled, setSettled] = useState(false);
  const begin = useCallback(() => {
    setAwaited((count) => count + 1);
    return () => setAwaited((count) => count - 1);
  }, []);
  useEffect(() => {
    if (awaited > 0) return;
    const timer = setTimeout(() => setSettled(true), QUIET_MS);
    return () => clearTimeout(timer);
  }, [awaited]);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  return [isSettled, begin];
}
