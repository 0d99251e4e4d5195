import { useWindowDimensions } from 'react-native';

import { isTabletDevice } from '@/services/device/deviceClass';

export interface Responsive {
  deviceType: 'phone' | 'tablet';
  orientation: 'portrait' | 'landscape';
  isPhone: boolean;
  isTablet: boolean;
  isPortrait: boolean;
  isLandscape: boolean;
  /** The size of the window, in layout points. */
  width: number;
  height: number;
}

export function useResponsive(): Responsive {
  const { width, height } = useWindowDimensions();
  const isTablet = isTabletDevice(width);
  const isLandscape = width > height;
  return {
    deviceType: isTablet ? 'tablet' : 'phone',
    orientation: isLandscape ? 'landscape' : 'portrait',
    isPhone: !isTablet,
    isTablet,
    isPortrait: !isLandscape,
    isLandscape,
    width,
    height,
  };
}

export function responsive<Value>(values: { phone: Value; tablet: Value }, current: Responsive): Value {
  return current.isTablet ? values.tablet : values.phone;
}

export function orientationResponsive<Value>(
  values: { portrait: Value; landscape: Value },
  current: Responsive,
): Value {
  return current.isLandscape ? values.landscape : values.portrait;
}
