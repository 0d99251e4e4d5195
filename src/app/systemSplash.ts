import { hideAsync, preventAutoHideAsync } from 'expo-splash-screen';

/** Whatever goes wrong at the start, the system's splash picture disappears after this time. */
export const SYSTEM_SPLASH_LIMIT_MS = 10_000;

void preventAutoHideAsync().catch(() => {});

export function hideSystemSplash(): void {
  void hideAsync().catch(() => {});
}
