import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { useHeader } from './HeaderProvider';

/** For a screen of the tabs that ends with a button of its own: the bar would float over it. */
export function useHiddenTabBar(): void {
  const { setTabBarHidden } = useHeader();
  useFocusEffect(
    useCallback(() => {
      setTabBarHidden(true);
      return () => setTabBarHidden(false);
    }, [setTabBarHidden]),
  );
}
