import AsyncStorage from '@react-native-async-storage/async-storage';
import { render, waitFor } from '@testing-library/react-native';
import type { ReactElement, ReactNode } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';

import { AppSettingsProvider, type ThemeMode } from '../theme/AppSettings';

export const PHONE = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 47, right: 0, bottom: 34, left: 0 },
};

/** Draws a component with the app's settings and a phone's insets, and waits until it shows. */
export async function renderInApp(element: ReactElement, mode: ThemeMode = 'dark') {
  await AsyncStorage.setItem('sentrova_theme_mode', JSON.stringify(mode));
  const drawn = render(element, { wrapper: AppFrame });
  await waitFor(() => expect(drawn.toJSON()).not.toBeNull());
  return drawn;
}

function AppFrame({ children }: { children: ReactNode }) {
  return (
    <AppSettingsProvider>
      <SafeAreaProvider initialMetrics={PHONE}>{children}</SafeAreaProvider>
    </AppSettingsProvider>
  );
}
