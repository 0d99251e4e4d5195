import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';

import { useSessionLock } from '../session/SessionLockProvider';

/** False while the user looks at another app or another tab of the browser, and while this app is locked. */
export function useIsAppActive(): boolean {
  const { isLocked } = useSessionLock();
  return useSyncExternalStore(subscribe, isActive, isActive) && !isLocked;
}

const isActive = () => AppState.currentState !== 'background';

function subscribe(onChange: () => void): () => void {
  const listener = AppState.addEventListener('change', onChange);
  return () => listener.remove();
}
