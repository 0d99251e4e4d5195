import { createNavigationContainerRef } from '@react-navigation/native';

/** The way to a screen for code that is in none. Test `isReady()` first: there is no stack during the start. */
export const navigationRef = createNavigationContainerRef<ReactNavigation.RootParamList>();
