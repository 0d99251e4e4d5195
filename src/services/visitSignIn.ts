import { openAuthSessionAsync } from 'expo-web-browser';

/** Opens a page on which somebody signs in elsewhere. Answers, once they are back, whether that page has sent them. */
export async function visitSignIn(address: string, returnAddress: string): Promise<boolean> {
  const { type } = await openAuthSessionAsync(address, returnAddress);
  return type === 'success';
}
