import type Ionicons from '@expo/vector-icons/Ionicons';
import {
  createContext,
  useCallback,
  useContext,
  useState,
  useSyncExternalStore,
  type ComponentProps,
  type ReactNode,
} from 'react';

import { createStore, type Store } from '@/lib/state/store';

/** What the header above the tabs shows for one screen. */
export interface AppHeaderOptions {
  /** In place of the tab's own title. */
  title?: string;
  action?: HeaderButton | null;
  /** If it is set, the header shows an arrow that calls it. */
  back?: () => void;
}

export interface HeaderButton {
  icon: ComponentProps<typeof Ionicons>['name'];
  onPress: () => void;
  accessibilityLabel?: string;
}

interface HeaderState {
  headerHeight: number;
  /** From the lower edge of the window to the upper edge of the tab bar. */
  tabBarHeight: number;
  /** The height of a banner that floats above the tab bar, with the gap between the two. */
  bannerHeight: number;
  tabBarHidden: boolean;
  /** How many screens hide the tab bar while they are in front. For a moment, these are the old one and the next. */
  screensWithoutTabBar: number;
  /** What the header shows for each screen, by route key. 'own' means that the screen draws a header itself. */
  screens: Readonly<Record<string, AppHeaderOptions | 'own'>>;
}

export type HeaderStore = Store<HeaderState>;

const UNMEASURED: HeaderState = {
  headerHeight: 100,
  tabBarHeight: 88,
  bannerHeight: 0,
  tabBarHidden: false,
  screensWithoutTabBar: 0,
  screens: {},
};

const NOTHING_FLOATS: HeaderStore = {
  ...createStore({ ...UNMEASURED, headerHeight: 0, tabBarHeight: 0, tabBarHidden: true }),
  change: () => {},
};

const HeaderContext = createContext(NOTHING_FLOATS);

/**
 * Connects the screens of the tabs with the header and the bar that float above them. Outside of this provider nothing
 * floats.
 */
export function HeaderProvider({ children }: { children: ReactNode }) {
  const [store] = useState(() => createStore(UNMEASURED));
  return <HeaderContext value={store}>{children}</HeaderContext>;
}

/** For what is opened from a tab but lies above the header and the tab bar, and so needs to leave no room for them. */
export function AboveHeader({ children }: { children: ReactNode }) {
  return <HeaderContext value={NOTHING_FLOATS}>{children}</HeaderContext>;
}

export function useHeader() {
  const store = useHeaderStore();
  return {
    /** The height of the header that floats above the screen. The content starts below the header and scrolls under it. */
    headerHeight: useHeaderState(({ headerHeight }) => headerHeight),
    setTabBarHidden: useCallback((tabBarHidden: boolean) => store.change({ tabBarHidden }), [store]),
  };
}

export function useHeaderStore(): HeaderStore {
  return useContext(HeaderContext);
}

/** Draws the caller anew only when the selected value changes. */
export function useHeaderState<Value>(select: (state: HeaderState) => Value): Value {
  const store = useHeaderStore();
  const read = () => select(store.current());
  return useSyncExternalStore(store.subscribe, read, read);
}
