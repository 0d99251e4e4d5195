import { openBrowserAsync } from 'expo-web-browser';

/** Opens a web page or a document over the app. Closing it leads back to the same screen. */
export const openOver = (address: string): Promise<unknown> => openBrowserAsync(address);
