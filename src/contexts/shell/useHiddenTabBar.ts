import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { useHeader } from './HeaderProvider';

/** Hides the tab bar while the calling screen is in front. */
export function useHiddenTabBar(): void {
  const { setTabBarHidden } = useHeader();
  useFocusEffect(
    useCallback(() => {
      setTabBarHidden(true);
      return () => setTabBarHidden(false);
    }, [setTabBarHidden]),
  );
}
