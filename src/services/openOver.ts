import { openBrowserAsync } from 'expo-web-browser';

/** Opens a web page or a document over the app. Closing it leads back to the same screen. */
export const openOver = async (address: string | Promise<string>): Promise<unknown> =>
  openBrowserAsync(await address);
