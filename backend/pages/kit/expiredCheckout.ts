import { pageResponse } from './document';
import { html } from './html';

/** Shown where somebody comes to pay, or has paid, and their checkout isn't known or can no longer be paid. */
export function expiredCheckout(): Response {
  const content = html`<main>
    <h1>This page has expired</h1>
    <p>Please open your cart in the app again.</p>
  </main>`;
  return pageResponse({ title: 'Payment', content });
}
