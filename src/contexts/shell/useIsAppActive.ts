import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';

/** False while the user looks at another app, or at another tab of the browser. */
export function useIsAppActive(): boolean {
  return useSyncExternalStore(subscribe, isActive, isActive);
}

const isActive = () => AppState.currentState !== 'background';

function subscribe(onChange: () => void): () => void {
  const listener = AppState.addEventListener('change', onChange);
  return () => listener.remove();
}
