import type { LinkingOptions } from '@react-navigation/native';

/**
 * Makes a browser's back and forward lead through the screens, as a phone's own back does, in place of out of the
 * app. The page keeps its address: screens have none, and `deepLinks` follows links.
 */
export const browserHistory: LinkingOptions<object> = {
  prefixes: [],
  getInitialURL: () => null,
  subscribe: () => undefined,
  getStateFromPath: () => undefined,
  getPathFromState: () => (globalThis.location ? location.pathname + location.search : '/'),
};
