import type { LegacyUserId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

import { askStore } from './askStore';
import { fetchMyOrders } from './myOrders';

/** So many pieces of one product in one size and colour. */
export interface CheckoutLine {
  productId: string;
  size: string | null;
  color: string | null;
  qty: number;
}

/** A payment page that was opened. Keep it with the cart: `findPaidOrder` tells what has come of it. */
export interface Checkout {
  url: string;
  lines: CheckoutLine[];
  /** When the buyer's last order before it was made. */
  after: string | null;
}

/** Makes the page on which these are paid for. As long as nobody has paid, the same lines get the same page. */
export async function createCheckout(userId: LegacyUserId, lines: CheckoutLine[]): Promise<Checkout> {
  const { data: last } = await getDataClient()
    .from('orders')
    .select('created_at')
    .eq('customer', userId)
    .order('created_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError();
  const items = lines.map(({ productId, size, color, qty }) => ({ product_id: productId, size, color, qty }));
  const { url } = await askStore('create-checkout-session', { items }, 'Checkout failed');
  if (typeof url !== 'string') throw new Error('The payment page could not be opened.');
  return { url, lines, after: last?.created_at ?? null };
}

/** The legacy id of the order that was paid for there. Null as long as there is none. */
export async function findPaidOrder(userId: LegacyUserId, checkout: Checkout): Promise<string | null> {
  const orders = await fetchMyOrders(userId);
  const wanted = describe(checkout.lines);
  const paid = orders.find(
    ({ createdAt, items }) =>
      (checkout.after === null || createdAt > checkout.after) &&
      describe(items.map((item) => ({ ...item, productId: item.productId ?? item.item }))) === wanted,
  );
  return paid?.bubbleId ?? null;
}

function describe(lines: CheckoutLine[]): string {
  return JSON.stringify(lines.map(({ productId, size, color, qty }) => [productId, size, color, qty]).sort());
}
