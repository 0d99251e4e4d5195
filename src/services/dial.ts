import { Linking } from 'react-native';

import { showAlert } from './alert';

/** Opens the phone's own dialler. A number from abroad keeps its plus. */
export async function dial(phone: string): Promise<void> {
  try {
    await Linking.openURL(`tel:${phone.replace(/(?!^\+)\D/g, '')}`);
  } catch {
    showAlert('Unable to call', 'Could not open the phone dialer.');
  }
}
