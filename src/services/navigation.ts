import { createNavigationContainerRef } from '@react-navigation/native';

/** Opens screens from code that belongs to none. Test `isReady()` first: there are no screens while the app starts. */
export const navigationRef = createNavigationContainerRef<ReactNavigation.RootParamList>();
