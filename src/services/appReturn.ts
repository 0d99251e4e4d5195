import { AppState } from 'react-native';

/**
 * A phone's JavaScript engine goes on with the old time zone after a flight (react-native 55467). It knows the offsets of at
 * most 32 stretches of time, so that asking for 40 others makes it forget them.
 */
function forgetTimeZone(): void {
  for (let year = 1971; year <= 2010; year++) new Date(year, 6, 1).getTimezoneOffset();
}

// It is the first listener, so that all others work with the right time.
AppState.addEventListener('change', (state) => {
  if (state === 'active') forgetTimeZone();
});

/** Calls `onReturn` each time the app comes to the front, until the returned function is called. */
export function watchAppReturn(onReturn: () => void): () => void {
  const listener = AppState.addEventListener('change', (state) => {
    if (state === 'active') onReturn();
  });
  return () => listener.remove();
}
