import { NavigationRouteContext } from '@react-navigation/native';
import { useContext } from 'react';
import { useSafeAreaInsets, type EdgeInsets } from 'react-native-safe-area-context';

import { useHeaderState } from './HeaderProvider';

export interface ScreenInsets extends EdgeInsets {
  /** The content may scroll under what covers the top. */
  scrollsUnderTop: boolean;
}

/** What covers the edges of a screen: the device's own, and in a tab the header and the tab bar that float above it. */
export function useScreenInsets(): ScreenInsets {
  const insets = useSafeAreaInsets();
  const key = useContext(NavigationRouteContext)?.key ?? '';
  const headerHeight = useHeaderState((state) => (state.screens[key] === 'own' ? 0 : state.headerHeight));
  const floating = useHeaderState((state) =>
    state.tabBarHidden ? 0 : state.tabBarHeight + state.bannerHeight,
  );
  return {
    ...insets,
    top: headerHeight || insets.top,
    bottom: floating || insets.bottom,
    scrollsUnderTop: headerHeight > 0,
  };
}
