import { openOver } from './openOver';

/** Opens a payment page over the app. The page's links lead back to the app. */
export async function openPaymentPage(address: string): Promise<void> {
  await openOver(address);
}
