import { openBrowserAsync } from 'expo-web-browser';

/**
 * Lets Android close a page when its user opens the app by its icon or a notification. Otherwise the old page would come back
 * in place of the next one.
 */
export const CLOSED_BY_APP = { createTask: false };

/** Opens a web page or a document over the app. Closing it leads back to the same screen. */
export const openOver = async (address: string | Promise<string>): Promise<unknown> =>
  openBrowserAsync(await address, CLOSED_BY_APP);
