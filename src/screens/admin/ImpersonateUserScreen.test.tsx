/** @jest-environment ./src/testing/withBackend.ts */
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { signInWithPassword } from '../../api/session/signIn';
import { AlertHost } from '../../components/overlays/AlertHost';
import { ImpersonationBanner } from '../../components/overlays/ImpersonationBanner';
import { AuthProvider } from '../../contexts/AuthProvider';
import { ImpersonationProvider } from '../../contexts/ImpersonationProvider';
import { renderInApp } from '../../testing/render';
import { adminTools, type AdminTools } from './routes';

jest.mock('../../services/alert', () => jest.requireActual('../../services/alert.web'));

const Stack = createNativeStackNavigator<{ DashboardTab: undefined } & AdminTools>();
const Dashboard = () => <Text>Dashboard</Text>;

async function openScreen(email: string) {
  await signInWithPassword(email, 'night-shift');
  await renderInApp(
    <AuthProvider>
      <ImpersonationProvider>
        <ImpersonationBanner>
          <NavigationContainer
            initialState={{ index: 1, routes: [{ name: 'DashboardTab' }, { name: 'ImpersonateUser' }] }}
          >
            <Stack.Navigator>
              <Stack.Screen name="DashboardTab" component={Dashboard} />
              <Stack.Screen name="ImpersonateUser" {...adminTools.ImpersonateUser} />
            </Stack.Navigator>
          </NavigationContainer>
        </ImpersonationBanner>
        <AlertHost />
      </ImpersonationProvider>
    </AuthProvider>,
  );
}

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) jest.spyOn(console, level).mockImplementation();
});

test('an administrator finds a person, sees the app as them, and leaves by the banner', async () => {
  await openScreen('ada@sentrova.test');
  const field = await screen.findByLabelText('Search users...');
  fireEvent.changeText(field, 'nobody');
  await screen.findByText('No users found');
  fireEvent.changeText(field, 'maya');
  fireEvent.press(await screen.findByText('Maya Torres'));
  fireEvent.press(await screen.findByRole('button', { name: 'Impersonate' }));

  await screen.findByText('Viewing as Maya Torres (Level 2)');
  screen.getByText('Dashboard');
  fireEvent.press(screen.getByRole('button', { name: 'Exit impersonation' }));
  expect(screen.queryByText(/Viewing as/)).toBeNull();
});

test('nobody else may', async () => {
  await openScreen('elena@sentrova.test');
  await screen.findByText('Access Denied');
  expect(screen.queryByLabelText('Search users...')).toBeNull();
});
