import { DeviceType, deviceType } from 'expo-device';

/** A phone turned on its side stays a phone, and a tablet in a narrow window a tablet. */
export function isTabletDevice(_windowWidth: number): boolean {
  return deviceType === DeviceType.TABLET;
}
