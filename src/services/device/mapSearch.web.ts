import { openBeside } from '../openBeside';

/** Opens a map's web page, since a browser can't open a maps app. */
export async function searchInMaps(address: string): Promise<void> {
  await openBeside(`https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(address)}`);
}
