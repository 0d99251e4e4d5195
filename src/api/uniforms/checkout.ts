import { askFunction } from '@/services/askFunction';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';

import type { CartItem } from './cart';

/** Returns the address of the page where these items are paid. The server knows what they cost. */
export async function createCheckout(items: readonly CartItem[]): Promise<string> {
  const lines = items.map(({ product, size, color, qty }) => ({ product_id: product.id, size, color, qty }));
  // The same lines sent again at once get the same page, so a lost answer leaves no second checkout.
  const { url } = await sendAgainIfLost(() =>
    askFunction('create-checkout-session', { items: lines }, 'Checkout failed'),
  );
  if (typeof url !== 'string') throw new Error('The payment page could not be opened.');
  return url;
}
