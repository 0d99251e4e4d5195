import { openBrowserAsync } from 'expo-web-browser';

/** Opens a payment page over the app. The page's links lead back to the app. */
export async function openPaymentPage(address: string): Promise<void> {
  await openBrowserAsync(address);
}
