import { openBeside } from './openBeside';

/**
 * Opens another service's sign-in page in a new tab. That tab reports nothing, so the user counts as back when they look at
 * this one again.
 */
export async function visitSignIn(address: string, _returnAddress: string): Promise<boolean> {
  const back = new Promise((resolve) => window.addEventListener('focus', resolve, { once: true }));
  await openBeside(address);
  await back;
  return false;
}
