import type { ViewProps } from 'react-native';

/** A phone tells a tap from a drag. */
export const useKeptScroll = (): ViewProps => ({});
