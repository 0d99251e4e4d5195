import { useEffect } from 'react';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { allowAlertSound } from '../services/device/alertSound';
import { keepFocus } from '../services/device/keepFocus';
import { renewOldPage } from '../services/device/oldPage';
import { AppContent } from './AppContent';
import { AppProviders } from './AppProviders';
import { hideSystemSplash, SYSTEM_SPLASH_LIMIT_MS } from './systemSplash';
import { useAppFonts } from './useAppFonts';

export function App() {
  const fontsReady = useAppFonts();
  useEffect(() => {
    const limit = setTimeout(hideSystemSplash, SYSTEM_SPLASH_LIMIT_MS);
    return () => clearTimeout(limit);
  }, []);

  useEffect(keepFocus, []);
  useEffect(renewOldPage, []);
  useEffect(allowAlertSound, []);

  if (!fontsReady) return null;
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics} onLayout={hideSystemSplash}>
      <AppProviders>
        <AppContent />
      </AppProviders>
    </SafeAreaProvider>
  );
}
