import { openURL } from 'expo-linking';

/** Opens a page beside the app. */
export const openBeside = (address: string): Promise<unknown> => openURL(address);
