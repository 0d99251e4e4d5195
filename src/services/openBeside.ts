import { openURL } from 'expo-linking';

/** Opens a web page outside the app. */
export const openBeside = async (address: string | Promise<string>): Promise<unknown> =>
  openURL(await address);
