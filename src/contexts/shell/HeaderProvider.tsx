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
  /** The tab's own title, when it is absent. */
  title?: string;
  action?: HeaderButton | null;
  /** Shows an arrow that calls it. */
  back?: () => void;
}

export interface HeaderButton {
  icon: ComponentProps<typeof Ionicons>['name'];
  onPress: () => void;
  accessibilityLabel?: string;
}

interface HeaderState {
  headerHeight: number;
  /** From the lower edge of the window to the upper edge of the bar. */
  tabBarHeight: number;
  /** Of what floats above the bar, with the gap between them. */
  bannerHeight: number;
  tabBarHidden: boolean;
  /** By route key; 'own' for a screen that draws a header itself. */
  screens: Readonly<Record<string, AppHeaderOptions | 'own'>>;
}

export type HeaderStore = Store<HeaderState>;

const UNMEASURED: HeaderState = {
  headerHeight: 100,
  tabBarHeight: 88,
  bannerHeight: 0,
  tabBarHidden: false,
  screens: {},
};

const NOTHING_FLOATS: HeaderStore = {
  ...createStore({ headerHeight: 0, tabBarHeight: 0, bannerHeight: 0, tabBarHidden: true, screens: {} }),
  change: () => {},
};

const HeaderContext = createContext(NOTHING_FLOATS);

/** Lets the screens of the tabs and what floats above them know of each other. Outside it nothing floats. */
export function HeaderProvider({ children }: { children: ReactNode }) {
  const [store] = useState(() => createStore(UNMEASURED));
  return <HeaderContext value={store}>{children}</HeaderContext>;
}

/** For what is opened from a tab, and lies above all that floats there. */
export function AboveHeader({ children }: { children: ReactNode }) {
  return <HeaderContext value={NOTHING_FLOATS}>{children}</HeaderContext>;
}

export function useHeader() {
  const store = useHeaderStore();
  return {
    /** Of what floats above the screen's content: the content starts below it and scrolls under it. */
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
