import { DefaultTheme, NavigationContainer, type Theme } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { Activity, useEffect, useState } from 'react';

import { NotificationToastProvider } from '../components/notifications/NotificationToastProvider';
import { AppToastProvider } from '../components/overlays/AppToastProvider';
import { LoadingState } from '../components/states/LoadingState';
import { useAuth } from '../contexts/AuthProvider';
import { useOnboarding } from '../contexts/OnboardingProvider';
import { useActivityHeartbeat } from '../contexts/useActivityHeartbeat';
import type { Routes } from '../lib/routes';
import { OnboardingFlow } from '../screens/onboarding/OnboardingFlow';
import { navigationRef } from '../services/navigation';
import { telemetry } from '../services/reports/telemetry';
import { useAppSettings } from '../theme/AppSettings';
import { fontFamily, type ThemeColors } from '../theme/tokens';
import { browserHistory } from './browserHistory';
import { followLinks } from './deepLinks';
import { signedInRoutes, signedOutRoutes } from './routes';
import { SafeUpdateBanner } from './SafeUpdateBanner';
import { setShowingScreens } from './showingScreens';
import { SplashScreen } from './SplashScreen';
import { openInTabs } from './tabs/openInTabs';

const Stack = createNativeStackNavigator();

/** Decides what fills the screen: the start, the first run, the signed-out screens or the main ones. */
export function RootNavigator() {
  const { isLoading, user } = useAuth();
  const { isOnboardingComplete, isCheckingOnboarding } = useOnboarding();
  const [isSplashShowing, setSplashShowing] = useState(true);

  useActivityHeartbeat();
  useTelemetry();
  useEffect(followLinks, []);

  return (
    <>
      {isSplashShowing && <SplashScreen onAnimationComplete={() => setSplashShowing(false)} />}
      {/* What comes next is drawn while the splash plays, and mounted when it has played. */}
      <Activity mode={isSplashShowing ? 'hidden' : 'visible'}>
        {isLoading || isCheckingOnboarding ? (
          <LoadingState />
        ) : !isOnboardingComplete ? (
          <OnboardingFlow onComplete={() => {}} />
        ) : (
          <Screens isSignedIn={user !== null} />
        )}
      </Activity>
    </>
  );
}

/** Stays while people sign in and out: only the routes change. */
function Screens({ isSignedIn }: { isSignedIn: boolean }) {
  const { theme, themeMode } = useAppSettings();
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    if (!isReady) return;
    setShowingScreens(isSignedIn ? 'signedIn' : 'signedOut');
    return () => setShowingScreens(null);
  }, [isReady, isSignedIn]);

  const routes: Routes<Record<string, object | undefined>> = isSignedIn ? signedInRoutes : signedOutRoutes;
  return (
    <NavigationContainer
      ref={navigationRef}
      linking={browserHistory}
      theme={navigationTheme(theme, themeMode === 'dark')}
      onReady={() => setReady(true)}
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
            {Object.entries(routes).map(([name, route]) => (
              <Stack.Screen key={name} name={name} {...route} />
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
