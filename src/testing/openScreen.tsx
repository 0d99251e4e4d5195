import AsyncStorage from '@react-native-async-storage/async-storage';
import type { InitialState } from '@react-navigation/native';
import { render, screen, waitFor } from '@testing-library/react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';

import { signInWithPassword } from '../api/session/signIn';
import { AppProviders } from '../app/AppProviders';
import { signedInRoutes, type RootStackParamList } from '../app/routes';
import { Screens } from '../app/Screens';
import { chatTabRoutes, moreRoutes } from '../app/tabs/routes';
import { tabs } from '../app/tabs/tabs';
import { useAuth } from '../contexts/session/AuthProvider';
import { dropAlerts } from '../services/alertQueue';
import { navigationRef } from '../services/navigation';

import { hushConsole } from './hushConsole';
import { PHONE } from './render';

/** An empty screen below the opened one, so that a test can go back. It shows nothing that a test could find twice. */
const BLANK = 'Blank';
Object.assign(signedInRoutes, { [BLANK]: { getComponent: () => () => null } });

type Params<Route extends keyof RootStackParamList> = undefined extends RootStackParamList[Route]
  ? [params?: RootStackParamList[Route]]
  : [params: RootStackParamList[Route]];

/**
 * Opens a screen in the whole app, signed in as somebody of the demo firm: with all that the app puts around it, and
 * with alerts that can be read and pressed. The test file needs a back end, see `./withBackend`.
 */
export async function openScreen<Route extends keyof RootStackParamList>(
  email: string,
  route: Route,
  ...[params]: Params<Route>
): Promise<typeof screen> {
  hushConsole();
  // The previous test may have left somebody signed in. Without this, the app would start locked, and with that person's
  // unanswered alerts.
  await AsyncStorage.removeItem('sentrova_last_activity');
  dropAlerts();
  await signInWithPassword(email, 'night-shift');
  render(
    <SafeAreaProvider initialMetrics={PHONE}>
      <AppProviders>
        <ScreenInFront initialState={stateWith(route, params)} />
      </AppProviders>
    </SafeAreaProvider>,
  );
  await waitFor(() => expect(navigationRef.isReady() && navigationRef.getCurrentRoute()?.name).toBe(route));
  return screen;
}

function ScreenInFront({ initialState }: { initialState: InitialState }) {
  const { user } = useAuth();
  return user && <Screens isSignedIn initialState={initialState} />;
}

function stateWith(name: string, params?: object): InitialState {
  const inside = (routeName: string, state: InitialState) => ({ routes: [{ name: routeName, state }] });
  const target = { name, params };
  if (name in tabs) return inside('Main', { routes: [target] });
  const tab = name in moreRoutes ? 'MoreTab' : name in chatTabRoutes ? 'ChatTab' : null;
  if (tab) return inside('Main', inside(tab, { routes: [target] }));
  return { index: 1, routes: [{ name: BLANK }, target] };
}
