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

// In a browser the keyboard would otherwise reach what the tabs behind hold.
if (!screensEnabled()) enableScreens();

/** What a signed-in person always sees. */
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
  // The first tab can be used before the others are drawn, which then stay.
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
