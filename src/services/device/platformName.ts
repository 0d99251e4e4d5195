import { Platform } from 'react-native';

/** For people who look into a fault; nothing is decided by it. */
export const platformName: string = Platform.OS;
