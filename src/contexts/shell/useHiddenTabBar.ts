import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { useHeaderStore } from './HeaderProvider';

/** Hides the tab bar while the calling screen is in front. */
export function useHiddenTabBar(): void {
  const header = useHeaderStore();
  useFocusEffect(
    useCallback(() => {
      function count(change: number): void {
        const screensWithoutTabBar = header.current().screensWithoutTabBar + change;
        header.change({ screensWithoutTabBar, tabBarHidden: screensWithoutTabBar > 0 });
      }
      // The next screen comes to the front before the last one leaves it.
      count(1);
      return () => count(-1);
    }, [header]),
  );
}
