/**
 * Opens a payment page in place of the app. A new window would be blocked this long after the tap, and couldn't lead back.
 */
export function openPaymentPage(address: string): Promise<void> {
  location.assign(address);
  // If the browser has kept the app's page, a user who goes back finds it as they left it.
  return new Promise((resolve) => addEventListener('pageshow', () => resolve(), { once: true }));
}
