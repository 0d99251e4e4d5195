import { useIsFocused } from '@react-navigation/native';
import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';

import { useSessionLock } from '../session/SessionLockProvider';

/**
 * Whether the user can see this screen: it is the open one, and the app isn't locked, nor behind another app or another tab of
 * the browser.
 */
export function useIsInFront(): boolean {
  const isOpen = useIsFocused();
  const { isLocked } = useSessionLock();
  const isAppActive = useSyncExternalStore(subscribe, isActive, isActive);
  return isOpen && isAppActive && !isLocked;
}

const isActive = () => AppState.currentState !== 'background';

function subscribe(onChange: () => void): () => void {
  const listener = AppState.addEventListener('change', onChange);
  return () => listener.remove();
}
