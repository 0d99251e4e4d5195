import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { mapOrder, ORDER_COLUMNS, type OrderFacts } from './orderFacts';

/** An order as its buyer sees it. */
export interface MyUniformOrder extends OrderFacts {
  shippingTracking: string | null;
  createdAt: string;
}

/** The newest first. The id is that of the user's profile. */
export const myOrders = (userId: LegacyUserId): Read<MyUniformOrder[]> => ({
  name: ['uniform-orders', 'mine', userId],
  load: () => fetchMyOrders(userId),
  follows: [{ table: 'orders', filter: `customer=eq.${userId}` }],
  isKept: true,
});

/** Managers may read everybody's orders, so the query names the customer. */
export async function fetchMyOrders(userId: LegacyUserId): Promise<MyUniformOrder[]> {
  const { data } = await getDataClient()
    .from('orders')
    .select(`${ORDER_COLUMNS}, shipping_tracking, created_at`)
    .eq('customer', userId)
    .order('created_at', { ascending: false })
    .throwOnError();
  return data.map((row) => ({
    ...mapOrder(row),
    shippingTracking: row.shipping_tracking,
    createdAt: row.created_at,
  }));
}
