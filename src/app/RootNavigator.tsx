import { DefaultTheme, NavigationContainer, type Theme } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { addEventListener, getInitialURL } from 'expo-linking';
import { useEffect, useState } from 'react';

import { LoadingState } from '../components/LoadingState';
import { AppToastProvider } from '../components/AppToastProvider';
import { NotificationToastProvider } from '../components/notifications/NotificationToastProvider';
import { useActivityHeartbeat } from '../contexts/useActivityHeartbeat';
import { useAuth } from '../contexts/AuthProvider';
import { useOnboarding } from '../contexts/OnboardingProvider';
import type { Routes } from '../lib/routes';
import { OnboardingFlow } from '../screens/onboarding/OnboardingFlow';
import { navigationRef } from '../services/navigation';
import { telemetry } from '../services/telemetry';
import { useAppSettings } from '../theme/AppSettings';
import { fontFamily, type ThemeColors } from '../theme/tokens';
import { handleLink } from './deepLinks';
import { signedInRoutes, signedOutRoutes } from './routes';
import { SafeUpdateBanner } from './SafeUpdateBanner';
import { SplashScreen } from './SplashScreen';
import { openInTabs } from './tabs/openInTabs';
import { setShowingScreens } from './whenSignedIn';

const Stack = createNativeStackNavigator();

type Gate = 'splash' | 'onboarding' | 'main' | 'auth';

/** Decides what fills the screen: the start, the first run, the signed-out screens or the main ones. */
export function RootNavigator() {
  const { isLoading, user } = useAuth();
  const { isOnboardingComplete, isCheckingOnboarding } = useOnboarding();
  const [isSplashShowing, setSplashShowing] = useState(true);
  const [isNavigationReady, setNavigationReady] = useState(false);

  const isStarting = isSplashShowing || isLoading || isCheckingOnboarding;
  const gate: Gate = isStarting ? 'splash' : !isOnboardingComplete ? 'onboarding' : user ? 'main' : 'auth';

  useActivityHeartbeat();
  useTelemetry();
  useLinks();
  useEffect(() => {
    const screens = gate === 'main' ? 'signedIn' : gate === 'auth' ? 'signedOut' : null;
    setShowingScreens(isNavigationReady ? screens : null);
  }, [gate, isNavigationReady]);

  if (isSplashShowing) return <SplashScreen onAnimationComplete={() => setSplashShowing(false)} />;
  if (gate === 'splash') return <LoadingState />;
  if (gate === 'onboarding') return <OnboardingFlow onComplete={() => {}} />;
  return <Screens isSignedIn={gate === 'main'} onReady={() => setNavigationReady(true)} />;
}

function Screens({ isSignedIn, onReady }: { isSignedIn: boolean; onReady: () => void }) {
  const { theme, themeMode } = useAppSettings();
  const routes: Routes<Record<string, object | undefined>> = isSignedIn ? signedInRoutes : signedOutRoutes;
  return (
    <NavigationContainer
      ref={navigationRef}
      theme={navigationTheme(theme, themeMode === 'dark')}
      onReady={onReady}
      onStateChange={(state) => telemetry.recordNavigation(state)}
    >
      <NotificationToastProvider>
        <AppToastProvider>
          <Stack.Navigator
            UNSTABLE_router={openInTabs}
            screenOptions={{
              headerShown: false,
              animation: 'slide_from_right',
              contentStyle: { backgroundColor: theme.background },
              headerBackTitle: '',
              headerTintColor: theme.textPrimary,
              headerTitleStyle: { fontFamily: fontFamily.semiBold },
              headerStyle: { backgroundColor: theme.background },
              headerShadowVisible: false,
            }}
          >
            {Object.entries(routes).map(([name, { getComponent, options }]) => (
              <Stack.Screen key={name} name={name} getComponent={getComponent} options={options} />
            ))}
          </Stack.Navigator>
          <SafeUpdateBanner />
        </AppToastProvider>
      </NotificationToastProvider>
    </NavigationContainer>
  );
}

/** Tells the telemetry who is signed in, under whichever of the two identities there is. */
function useTelemetry(): void {
  const { user } = useAuth();
  const accessToken = user?.chatToken || user?.token || undefined;
  const usersId = user?.chatUserId || user?.userId || undefined;
  useEffect(() => telemetry.init(), []);
  useEffect(() => telemetry.setAuth({ accessToken, usersId }), [accessToken, usersId]);
}

/** Follows the link that started the app and those that come later. */
function useLinks(): void {
  useEffect(() => {
    getInitialURL().then(handleLink, () => {});
    const listener = addEventListener('url', ({ url }) => void handleLink(url));
    return () => listener.remove();
  }, []);
}

function navigationTheme(theme: ThemeColors, dark: boolean): Theme {
  return {
    ...DefaultTheme,
    dark,
    colors: {
      primary: theme.accent,
      background: theme.background,
      card: theme.surface,
      text: theme.textPrimary,
      border: theme.divider,
      notification: theme.primary,
    },
  };
}
