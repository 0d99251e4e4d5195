import { openURL } from 'expo-linking';

/** Opens a web page outside the app. */
export const openBeside = (address: string): Promise<unknown> => openURL(address);
