import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { enableScreens, screensEnabled } from 'react-native-screens';

import { Beneath } from '@/components/basics/Beneath';
import { CrewTerminal, useIsReadyUpShown } from '@/components/crew/CrewTerminal';
import { HeaderProvider } from '@/contexts/shell/HeaderProvider';
import { useImpersonation } from '@/contexts/session/ImpersonationProvider';
import { SchedulingTabProvider } from '@/contexts/shell/SchedulingTabProvider';
import { DashboardScreen } from '@/screens/dashboard/DashboardScreen';
import { ShiftsScreen } from '@/screens/shifts/ShiftsScreen';
import { useOnceShown } from '@/lib/state/useOnceShown';
import { useAppSettings } from '@/theme/AppSettings';
import { FocusFollows } from '@/components/screen/FocusFollows';

import { FloatingTabBar } from './FloatingTabBar';
import type { TabRoutes } from './routes';
import { SharedAppHeader } from './SharedAppHeader';
import { ChatTabNavigator, MoreTabNavigator } from './TabStack';

const Tabs = createBottomTabNavigator<TabRoutes>();

// Without this, the keyboard would reach the content of hidden tabs in a browser.
if (!screensEnabled()) enableScreens();

/** The four tabs of a signed-in person, with their crew's dispatch terminal above them. */
export function MainTabs() {
  const { sessionVersion } = useImpersonation();
  const isReadyUpShown = useIsReadyUpShown();
  return (
    <HeaderProvider key={sessionVersion}>
      <SchedulingTabProvider>
        <FocusFollows part={isReadyUpShown ? 'ready-up' : 'tabs'}>
          <>
            <Beneath isCovered={isReadyUpShown}>
              <TabNavigator />
            </Beneath>
            <CrewTerminal />
          </>
        </FocusFollows>
      </SchedulingTabProvider>
    </HeaderProvider>
  );
}

function TabNavigator() {
  const { theme } = useAppSettings();
  // The other tabs are drawn only when the first one can already be used. From then on they stay mounted.
  const isFirstShown = useOnceShown();
  return (
    <Tabs.Navigator
      screenLayout={({ children }) => <FocusFollows>{children}</FocusFollows>}
      screenOptions={{
        headerShown: false,
        animation: 'none',
        lazy: !isFirstShown,
        sceneStyle: { backgroundColor: theme.background },
      }}
      tabBar={({ state, navigation }) => (
        <>
          <SharedAppHeader state={state} />
          <FloatingTabBar state={state} navigation={navigation} />
        </>
      )}
    >
      <Tabs.Screen name="DashboardTab" component={DashboardScreen} />
      <Tabs.Screen name="ShiftsTab" getComponent={() => ShiftsScreen} />
      <Tabs.Screen name="ChatTab" component={ChatTabNavigator} />
      <Tabs.Screen name="MoreTab" component={MoreTabNavigator} />
    </Tabs.Navigator>
  );
}
