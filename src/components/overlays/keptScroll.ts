import type { ViewProps } from 'react-native';

/** Phones don't need this: they tell a tap from a drag by themselves. */
export const useKeptScroll = (): ViewProps => ({});
