import { openAuthSessionAsync } from 'expo-web-browser';

import { CLOSED_BY_APP } from './openOver';

/** Opens another service's sign-in page, and waits until the user is back. Returns whether that page has sent them. */
export async function visitSignIn(address: Promise<string>, returnAddress: string): Promise<boolean> {
  const { type } = await openAuthSessionAsync(await address, returnAddress, CLOSED_BY_APP);
  return type === 'success';
}
