import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getPersonsClient } from '@/services/viewedPerson';

import { orderAmountToCents } from './amounts';
import { ITEM_COLUMNS, mapItems, type UniformOrderItem } from './items';

/** An order as its buyer sees it. */
export interface MyUniformOrder {
  id: string;
  /** Opens `UniformOrderDetail`. */
  bubbleId: string;
  /** The number that people see; 0 when it has none. */
  orderId: number;
  status: string;
  paymentStatus: string;
  /** In cents. */
  orderTotal: number;
  shippingTracking: string | null;
  stripePaymentIntentId: string | null;
  createdAt: string;
  /** When it was placed: older orders came into this table later. */
  createdDate: string | null;
  items: UniformOrderItem[];
}

/** The newest first. The id is that of the user's profile. */
export const myOrders = (userId: LegacyUserId): Read<MyUniformOrder[]> => ({
  name: ['uniform-orders', 'mine', userId],
  load: () => fetchMyOrders(userId),
  follows: [{ table: 'orders', filter: `customer=eq.${userId}` }],
  isKept: true,
});

/** Managers may read everybody's, so it is said whose are meant. */
export async function fetchMyOrders(userId: LegacyUserId): Promise<MyUniformOrder[]> {
  const { data } = await getPersonsClient()
    .from('orders')
    .select(
      `id, bubble_id, order_id, status, payment_status, order_total, shipping_tracking, stripe_payment_intent_id,
      created_at, created_date, ${ITEM_COLUMNS}`,
    )
    .eq('customer', userId)
    .order('created_at', { ascending: false })
    .throwOnError();
  return data.map((row) => ({
    id: row.id,
    bubbleId: row.bubble_id,
    orderId: row.order_id ?? 0,
    status: row.status || 'Pending',
    paymentStatus: row.payment_status ?? '',
    orderTotal: orderAmountToCents(row.bubble_id, row.order_total),
    shippingTracking: row.shipping_tracking,
    stripePaymentIntentId: row.stripe_payment_intent_id,
    createdAt: row.created_at,
    createdDate: row.created_date,
    items: mapItems(row.bubble_id, row.order_items),
  }));
}
