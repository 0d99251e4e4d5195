import { openBeside } from './openBeside';

/** It opens in a tab of its own, which tells nothing: whoever looks at this one again is back. */
export async function visitSignIn(address: string, _returnAddress: string): Promise<boolean> {
  const back = new Promise((resolve) => window.addEventListener('focus', resolve, { once: true }));
  await openBeside(address);
  await back;
  return false;
}
