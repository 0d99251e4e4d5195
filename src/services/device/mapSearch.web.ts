import { openBeside } from '../openBeside';

/** Browsers know no address of a maps app. */
export async function searchInMaps(address: string): Promise<void> {
  await openBeside(`https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(address)}`);
}
