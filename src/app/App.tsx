import { useEffect } from 'react';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { AlertHost } from '../components/overlays/AlertHost';
import { AuthProvider } from '../contexts/AuthProvider';
import { ImpersonationProvider } from '../contexts/ImpersonationProvider';
import { OnboardingProvider } from '../contexts/OnboardingProvider';
import { SessionLockProvider } from '../contexts/SessionLockProvider';
import { ShiftNudgeProvider } from '../contexts/ShiftNudgeProvider';
import { ShiftProvider } from '../contexts/ShiftProvider';
import { ThemeSync } from '../contexts/ThemeSync';
import { LockScreen } from '../screens/auth/LockScreen';
import { AppSettingsProvider } from '../theme/AppSettings';
import { AppContent } from './AppContent';
import { ErrorBoundary } from './ErrorBoundary';
import { hideSystemSplash, SYSTEM_SPLASH_LIMIT_MS } from './systemSplash';
import { useAppFonts } from './useAppFonts';

export function App() {
  const fontsReady = useAppFonts();
  useEffect(() => {
    const limit = setTimeout(hideSystemSplash, SYSTEM_SPLASH_LIMIT_MS);
    return () => clearTimeout(limit);
  }, []);

  if (!fontsReady) return null;
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics} onLayout={hideSystemSplash}>
      <AppSettingsProvider>
        <ErrorBoundary>
          <OnboardingProvider>
            <AuthProvider>
              <ThemeSync />
              <SessionLockProvider cover={LockScreen}>
                <ShiftNudgeProvider cover={ShiftNudgeCover}>
                  <ImpersonationProvider>
                    <ShiftProvider>
                      <AppContent />
                    </ShiftProvider>
                  </ImpersonationProvider>
                </ShiftNudgeProvider>
              </SessionLockProvider>
            </AuthProvider>
          </OnboardingProvider>
        </ErrorBoundary>
        <AlertHost />
      </AppSettingsProvider>
    </SafeAreaProvider>
  );
}

function ShiftNudgeCover() {
  const { ShiftNudgeOverlay }: typeof import('../screens/shifts/ShiftNudgeOverlay') =
    // eslint-disable-next-line @typescript-eslint/no-require-imports -- run when somebody forgot to check out
    require('../screens/shifts/ShiftNudgeOverlay');
  return <ShiftNudgeOverlay />;
}
