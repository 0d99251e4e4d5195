import { DefaultTheme, NavigationContainer, type InitialState, type Theme } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';

import { postReply } from '../api/chat/store/post';
import { CrewAlerts } from '../components/crew/alerts/CrewAlerts';
import { NotificationToastProvider } from '../components/notifications/NotificationToastProvider';
import { AppToastProvider } from '../components/overlays/AppToastProvider';
import { ClearOfSides } from '../components/screen/ClearOfSides';
import { FocusFollows } from '../components/screen/FocusFollows';
import { ScreenHeader } from '../components/screen/ScreenHeader';
import { SettledTaps } from '../components/screen/SettledTaps';
import { ImpersonationBanner } from '../components/overlays/ImpersonationBanner';
import type { AccountId } from '../lib/ids';
import type { Routes } from '../lib/navigation/routes';
import { navigationRef } from '../services/navigation';
import { telemetry } from '../services/reports/telemetry';
import { useAppSettings } from '../theme/AppSettings';
import type { ThemeColors } from '../theme/tokens';
import { browserHistory } from './browserHistory';
import { signedInRoutes, signedOutRoutes } from './routes';
import { SafeUpdateBanner } from './SafeUpdateBanner';
import { setShowingScreens } from './showingScreens';
import { openInTabs } from './tabs/openInTabs';

const Stack = createNativeStackNavigator();

interface ScreensProps {
  isSignedIn: boolean;
  /** The screens that are open at first, in place of the first route. */
  initialState?: InitialState;
}

/** The navigator with all screens. It stays mounted while people sign in and out: only its routes change. */
export function Screens({ isSignedIn, initialState }: ScreensProps) {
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
      initialState={initialState}
      theme={navigationTheme(theme, themeMode === 'dark')}
      onReady={() => setReady(true)}
      onStateChange={(state) => telemetry.recordNavigation(state)}
    >
      <NotificationToastProvider sendMessage={sendReply}>
        <AppToastProvider>
          <ImpersonationBanner>
            <Stack.Navigator
              UNSTABLE_router={openInTabs}
              screenLayout={({ options, children }) => (
                <SettledTaps>
                  <FocusFollows>
                    {options.headerShown ? <ClearOfSides isUnderHeader>{children}</ClearOfSides> : children}
                  </FocusFollows>
                </SettledTaps>
              )}
              screenOptions={{
                headerShown: false,
                animation: 'slide_from_right',
                contentStyle: { backgroundColor: theme.background },
                header: ({ options, back, navigation }) => (
                  <ScreenHeader isPlain title={options.title} onBack={back && navigation.goBack} />
                ),
              }}
            >
              {Object.entries(routes).map(([name, route]) => (
                <Stack.Screen key={name} name={name} {...route} />
              ))}
            </Stack.Navigator>
          </ImpersonationBanner>
          {isSignedIn && <CrewAlerts />}
          <SafeUpdateBanner />
        </AppToastProvider>
      </NotificationToastProvider>
    </NavigationContainer>
  );
}

async function sendReply(_: string, senderId: AccountId, threadId: string, text: string): Promise<void> {
  await postReply({ id: senderId }, { threadId, text });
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
