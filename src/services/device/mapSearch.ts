import { Linking, Platform } from 'react-native';

const PREFIX = Platform.OS === 'ios' ? 'maps://?q=' : 'geo:0,0?q=';

/** Looks an address up in whichever maps app the phone has. */
export async function searchInMaps(address: string): Promise<void> {
  // On a phone without a maps app the address can still be read on the screen.
  await Linking.openURL(PREFIX + encodeURIComponent(address)).catch(() => undefined);
}
