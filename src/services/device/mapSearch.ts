import { Linking } from 'react-native';

/** Looks an address up in whichever maps app the phone has. */
export async function searchInMaps(address: string): Promise<void> {
  // Without such an app the address is still there to read.
  await Linking.openURL(`geo:0,0?q=${encodeURIComponent(address)}`).catch(() => undefined);
}
