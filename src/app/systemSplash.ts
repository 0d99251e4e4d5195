import { hideAsync, preventAutoHideAsync, setOptions } from 'expo-splash-screen';
import { Platform } from 'react-native';

/** Whatever goes wrong at the start, the system's splash picture disappears after this time. */
export const SYSTEM_SPLASH_LIMIT_MS = 10_000;

void preventAutoHideAsync().catch(() => {});

/** If the app is left while it starts, Android 12 and 13 no longer end the splash until its options are set (expo 49048). */
let isEndless = Platform.OS === 'android' && Platform.Version >= 31 && Platform.Version <= 33;

export function hideSystemSplash(): void {
  if (isEndless) setOptions({});
  isEndless = false;
  void hideAsync().catch(() => {});
}
