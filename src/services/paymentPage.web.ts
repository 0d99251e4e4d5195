/** In place of the app: a window of its own would be blocked this long after the tap, and couldn't lead back. */
export function openPaymentPage(address: string): Promise<void> {
  location.assign(address);
  // Whoever goes back finds the page as they left it.
  return new Promise((resolve) => addEventListener('pageshow', () => resolve(), { once: true }));
}
