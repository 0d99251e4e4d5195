import type { LinkingOptions } from '@react-navigation/native';

/**
 * Makes the browser's back and forward buttons lead through the screens instead of out of the app, as a phone's back button
 * does. The page keeps its address: screens have none of their own, and `deepLinks` follows links.
 */
export const browserHistory: LinkingOptions<object> = {
  prefixes: [],
  getInitialURL: () => null,
  subscribe: () => undefined,
  getStateFromPath: () => undefined,
  getPathFromState: () => (globalThis.location ? location.pathname + location.search : '/'),
};
