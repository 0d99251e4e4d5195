import { openBeside } from './openBeside';

/**
 * Opens another service's sign-in page in a new tab. That tab reports nothing, so the user counts as back when they look at
 * this one again.
 */
export async function visitSignIn(address: Promise<string>, _returnAddress: string): Promise<boolean> {
  await openBeside(address);
  await new Promise((resolve) => window.addEventListener('focus', resolve, { once: true }));
  return false;
}
