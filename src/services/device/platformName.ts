import { Platform } from 'react-native';

/** The platform's name, for people who look into a fault. No code may depend on it. */
export const platformName: string = Platform.OS;
