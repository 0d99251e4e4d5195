import { createContext, useCallback, useContext, useEffect, useLayoutEffect, useState } from 'react';

/** Told by each read whose first answer is on its way. Gives what to call once it is there, or has failed. */
type Await = () => () => void;

export const Awaiting = createContext<Await | null>(null);

/** For `useLoaded`: whatever stands around it may wait for this, too. */
export function useAwaited(isAwaited: boolean): void {
  const begin = useContext(Awaiting);
  useLayoutEffect(() => (isAwaited ? begin?.() : undefined), [isAwaited, begin]);
}

/** One answer may lead to another question. */
const QUIET_MS = 100;
/** On a bad signal what there is counts for more than what may still move. */
const PATIENCE_MS = 1_500;

/** Whether all reads below `Awaiting` with this value have had their first answer. It stays so. */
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
