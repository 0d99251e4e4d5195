import { DeviceType, deviceType } from 'expo-device';

import { BREAKPOINTS } from '@/theme/breakpoints';

/** Phones and tablets say what they are; on a computer the window decides. */
export function isTabletDevice(windowWidth: number): boolean {
  if (deviceType === DeviceType.PHONE) return false;
  return deviceType === DeviceType.TABLET || isDisguisedTablet() || windowWidth >= BREAKPOINTS.TABLET_MIN;
}

/** An iPad calls itself a Mac, but no Mac has a touch screen. */
function isDisguisedTablet(): boolean {
  return navigator.userAgent.includes('Macintosh') && navigator.maxTouchPoints > 1;
}
