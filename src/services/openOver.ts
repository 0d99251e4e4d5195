import { openBrowserAsync } from 'expo-web-browser';

/** Opens a paper over the app: whoever closes it is back where they were. */
export const openOver = (address: string): Promise<unknown> => openBrowserAsync(address);
