/*
 * Builds the stacks of the chat tab and the "More" tab with one shared component, which turns each
 * entry of a route table into a screen. Every screen is wrapped in the same two layout components.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';

import type { Routes } from '@/lib/navigation/routes';
import { FocusFollows } from '@/components/screen/FocusFollows';
import { SettledTaps } from '@/components/screen/SettledTaps';

import { chatTabRoutes, moreRoutes } from './routes';

const Stack = createNativeStackNavigator();

/** A tab's first screen, and those that are opened above it. */
function TabStack({ routes }: { routes: Routes<Record<string, object | undefined>> }) {
  // Without an initial route name the stack starts on its first screen, so the order of the
  // table's keys decides it.
  return (
    <Stack.Navigator
      screenLayout={({ children }) => (
        <SettledTaps>
          <FocusFollows>{children}</FocusFollows>
        </SettledTaps>
      )}
      screenOptions={{ headerShown: false, animation: 'slide_from_right' }}
    >
      {Object.entries(routes).map(([name, { getComponent, options }]) => (
        <Stack.Screen key={name} name={name} getComponent={getComponent} options={options} />
      ))}
    </Stack.Navigator>
  );
}

export const ChatTabNavigator = () => <TabStack routes={chatTabRoutes} />;

export const MoreTabNavigator = () => <TabStack routes={moreRoutes} />;
