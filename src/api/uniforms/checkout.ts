import { isViewing } from '@/services/viewedPerson';

import { askStore } from './askStore';
import type { CartLineKey } from './cart';

/** So many pieces of one product in one size and colour. */
export type CheckoutLine = CartLineKey & { qty: number };

/** Answers with the address of the page where these are paid. What they cost is the server's to say. */
export async function createCheckout(lines: readonly CheckoutLine[]): Promise<string> {
  if (isViewing()) throw new Error('You see the app as somebody else: nothing is ordered in their name.');
  const items = lines.map(({ productId, size, color, qty }) => ({ product_id: productId, size, color, qty }));
  const { url } = await askStore('create-checkout-session', { items }, 'Checkout failed');
  if (typeof url !== 'string') throw new Error('The payment page could not be opened.');
  return url;
}
