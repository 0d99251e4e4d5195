import { Linking } from 'react-native';

import { openBeside } from './openBeside';

/**
 * Opens an address that somebody wrote into a text or a form. Only web pages, mails, calls and texts are opened: other
 * addresses could do harm.
 */
export async function openLink(address: string): Promise<void> {
  const [, scheme] = /^(https?|mailto|tel|sms):/i.exec(address.trim()) ?? [];
  if (!scheme) return;
  const open = /^http/i.test(scheme) ? openBeside : Linking.openURL;
  await Promise.resolve(open(address.trim())).catch(() => {});
}
