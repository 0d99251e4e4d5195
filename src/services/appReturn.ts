import { AppState } from 'react-native';

/** Calls `onReturn` each time the app comes to the front, until the returned function is called. */
export function watchAppReturn(onReturn: () => void): () => void {
  const listener = AppState.addEventListener('change', (state) => {
    if (state === 'active') onReturn();
  });
  return () => listener.remove();
}
