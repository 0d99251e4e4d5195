import { Linking, Platform } from 'react-native';

const PREFIX = Platform.OS === 'ios' ? 'maps://?q=' : 'geo:0,0?q=';

/** Looks an address up in whichever maps app the phone has. */
export async function searchInMaps(address: string): Promise<void> {
  // Without such an app the address is still there to read.
  await Linking.openURL(PREFIX + encodeURIComponent(address)).catch(() => undefined);
}
