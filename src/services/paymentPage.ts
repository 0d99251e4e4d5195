import { openBrowserAsync } from 'expo-web-browser';

/** Opens the page where something is paid, over the app. Its links lead back. */
export async function openPaymentPage(address: string): Promise<void> {
  await openBrowserAsync(address);
}
