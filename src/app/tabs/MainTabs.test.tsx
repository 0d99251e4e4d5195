import { createNavigationContainerRef, NavigationContainer, useNavigation } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Button, Text } from 'react-native';

import { useAppHeader, useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';

import { MainTabs } from './MainTabs';
import { openInTabs } from './openInTabs';

jest.mock('@/contexts/session/AuthProvider', () => ({
  useAuth: () => ({ user: { userId: 'u1', firstName: 'Maya', chatToken: null }, userProfile: null }),
}));
jest.mock('@/contexts/session/ImpersonationProvider', () => ({
  useImpersonation: () => ({ sessionVersion: 0, isImpersonating: false }),
}));
jest.mock('@/contexts/shifts/ShiftProvider', () => ({
  useShift: () => ({ activeShift: null, upcomingShifts: [], refreshCurrentShift: async () => {} }),
}));
jest.mock('@/contexts/marketplace/useShiftTrading', () => ({
  useShiftTrading: () => ({ openShifts: {}, tradeBoard: {} }),
}));
jest.mock('@/components/marketplace/ReaffirmInterestSection', () => ({
  ReaffirmInterestSection: () => null,
}));
jest.mock('@/screens/dashboard/DashboardScreen', () => ({ DashboardScreen: () => mockScreens.Home }));
jest.mock('@/components/crew/CrewTerminal', () => ({
  CrewTerminal: () => null,
  useIsReadyUpShown: () => false,
}));
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({
  useActiveAssignment: () => ({}),
  useReadCall: () => null,
}));
jest.mock('@/contexts/timesheets/AdminTimesheetProvider', () => ({
  useAdminTimesheet: () => ({ activeAdmin: null }),
}));
jest.mock('@/api/shifts/queries', () => ({ getUserShifts: async () => [] }));
jest.mock('./useTabBadges', () => ({ useTabBadges: () => ({ ChatTab: 150, ShiftsTab: 0 }) }));
jest.mock('./routes', () => ({
  chatTabRoutes: { ChatHub: { getComponent: () => () => null } },
  moreRoutes: {
    MoreRoot: { getComponent: () => mockScreens.Menu },
    Scheduling: { getComponent: () => mockScreens.Board },
    VenueManagement: { getComponent: () => mockScreens.Venues },
    AppSettings: { getComponent: () => mockScreens.Settings },
  },
}));

function useOpen() {
  const { navigate } = useNavigation<{ navigate: (name: string) => void }>();
  return navigate;
}

function Menu() {
  const open = useOpen();
  return <Button title="open board" onPress={() => open('Scheduling')} />;
}

function Board() {
  const open = useOpen();
  const [added, setAdded] = useState(0);
  useAppHeader({
    title: 'Board',
    back: useNavigation().goBack,
    action: { icon: 'add', accessibilityLabel: 'Add', onPress: () => setAdded(added + 1) },
  });
  return (
    <>
      <Text>{`added ${added}`}</Text>
      <Button title="open venues" onPress={() => open('VenueManagement')} />
    </>
  );
}

function Venues() {
  const open = useOpen();
  useAppHeader({ title: 'Venues', back: useNavigation().goBack, action: null });
  return <Button title="open settings" onPress={() => open('AppSettings')} />;
}

function Settings() {
  useHideSharedHeader();
  return <Text>own header</Text>;
}

const mockScreens = {
  Home: <Text>home</Text>,
  Menu,
  Board,
  Venues,
  Settings,
};

const Root = createNativeStackNavigator();
const navigation = createNavigationContainerRef<Record<string, object | undefined>>();

async function openTabs() {
  await renderInApp(
    <NavigationContainer ref={navigation}>
      <Root.Navigator UNSTABLE_router={openInTabs} screenOptions={{ headerShown: false }}>
        <Root.Screen name="Main" component={MainTabs} />
        <Root.Screen name="EventPage">{() => <Text>event</Text>}</Root.Screen>
      </Root.Navigator>
    </NavigationContainer>,
  );
  await screen.findByText('home');
}

const titles = () => screen.queryAllByRole('header').map((title) => title.props.children);
const openRoute = () => navigation.getCurrentRoute()?.name;

test('the header shows what the screen in front asks for, and the last one again after going back', async () => {
  await openTabs();
  press('Resources');
  expect(titles()).toContain('Resources');

  press('open board');
  press('Add');
  press('Add');
  screen.getByText('added 2');
  press('open venues');
  expect(titles()).toContain('Venues');
  expect(screen.queryByRole('button', { name: 'Add' })).toBeNull();

  press('open settings');
  expect(titles()).not.toContain('Resources');
  expect(screen.queryByRole('button', { name: 'Back' })).toBeNull();

  act(() => navigation.goBack());
  press('Back');
  expect(titles()).toContain('Board');
  press('Add');
  screen.getByText('added 3');
});

test('a tab opens at its first screen, whether it was in front or not', async () => {
  await openTabs();
  press('Resources');
  press('open board');
  press('Resources');
  expect(openRoute()).toBe('MoreRoot');

  press('open board');
  press('Shifts');
  press('Resources');
  expect(openRoute()).toBe('MoreRoot');
});

test('a badge tells the whole number, and there is none for nothing', async () => {
  await openTabs();
  screen.getByText('150');
  screen.getByRole('button', { name: 'Comms, 150 new' });
  screen.getByRole('button', { name: 'Shifts' });
});

test('a route inside a tab is opened by its name alone, over whatever lies above the tabs', async () => {
  await openTabs();
  act(() => navigation.navigate('EventPage'));
  act(() => navigation.navigate('Scheduling'));
  expect(titles()).toContain('Board');
  expect(navigation.getRootState()?.routes).toHaveLength(1);
  press('Back');
  expect(openRoute()).toBe('MoreRoot');

  act(() => navigation.navigate('ShiftsTab'));
  expect(openRoute()).toBe('ShiftsTab');
});

test('an open part of the Shifts tab has the whole screen until it is closed', async () => {
  await openTabs();
  press('Shifts');
  press(/My Upcoming Shifts/);
  await screen.findByText('No upcoming shifts scheduled.');
  expect(screen.queryByRole('button', { name: 'Shifts' })).toBeNull();

  press('Back');
  screen.getByRole('button', { name: /My Timesheets/ });
  screen.getByRole('button', { name: 'Shifts' });
});
