/*
 * Checks in a real navigation stack that the redirect hands its parameters to the event page and
 * leaves no entry of its own behind.
 */
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import type { ScreenProps } from '@/lib/navigation/routes';
import { navigationRef } from '@/services/navigation';
import { renderInApp } from '@/testing/render';

import { EventPageRedirect } from './EventPageRedirect';
import type { ShiftRoutes } from './routes';

/**
 * `Home` isn't one of the shift routes, so its type is added here to give the test a place to come
 * back to.
 */
const Stack = createNativeStackNavigator<ShiftRoutes & { Home: undefined }>();

/**
 * Prints the parameters as JSON, so the test can compare them as text.
 */
function EventPage({ route }: ScreenProps<ShiftRoutes, 'EventPage'>) {
  return <Text>{`event page ${JSON.stringify(route.params)}`}</Text>;
}

test('an older name of the event page leads there, and back to where one came from', async () => {
  await renderInApp(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator>
        <Stack.Screen name="Home">{() => <Text>home</Text>}</Stack.Screen>
        <Stack.Screen name="ShiftDetail" component={EventPageRedirect} />
        <Stack.Screen name="EventPage" component={EventPage} />
      </Stack.Navigator>
    </NavigationContainer>,
  );

  act(() => navigationRef.navigate('ShiftDetail', { shiftId: 's1', autoCheckout: true }));
  await screen.findByText('event page {"shiftId":"s1","autoCheckout":true}');
  // One step back must reach `Home`. Had the redirect pushed the event page, its own empty screen
  // would still lie in between.
  act(() => navigationRef.goBack());
  await screen.findByText('home');
  expect(navigationRef.getCurrentRoute()?.name).toBe('Home');
});
