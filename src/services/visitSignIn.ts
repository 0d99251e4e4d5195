import { openAuthSessionAsync } from 'expo-web-browser';

/** Opens another service's sign-in page, and waits until the user is back. Returns whether that page has sent them. */
export async function visitSignIn(address: string, returnAddress: string): Promise<boolean> {
  const { type } = await openAuthSessionAsync(address, returnAddress);
  return type === 'success';
}
