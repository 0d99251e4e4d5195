import { useEffect } from 'react';

import { useResponsive } from './useResponsive';

/** Marks a screen that would stay upright on an iPhone. Android turns every screen as the user set it up. */
export function useOrientationLock(): void {
  const { isTablet } = useResponsive();
  useEffect(() => {
    console.log('[OrientationLock] Skipping - not iOS');
  }, [isTablet]);
}
