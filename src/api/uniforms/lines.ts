import { getDataClient } from '@/services/supabaseData';

import type { UniformOrderItem } from './items';
import { tellOfOrders } from './order';

interface ItemChanges {
  status?: 'Pending' | 'Unavailable' | 'Refunded';
  size?: string;
  /** Both name the new product. */
  item?: string;
  product_id?: string;
  refund_id?: string;
}

export async function updateAdminOrderItem(id: string, changes: ItemChanges): Promise<void> {
  await getDataClient().from('order_items').update(changes).eq('id', id).select('id').single().throwOnError();
  tellOfOrders();
}

let lastWrite: Promise<unknown> = Promise.resolve();

/** One after the other, so that the last tap is what stays. What has been sent meanwhile isn't packed again. */
export function packItem({ id }: UniformOrderItem, isPacked: boolean): Promise<void> {
  const write = lastWrite.then(async () => {
    const { data } = await getDataClient()
      .from('order_items')
      .update({ status: isPacked ? 'Packed' : 'Pending' })
      .eq('id', id)
      .not('status', 'in', '(Fulfilled,Completed,Unavailable)')
      .select('id')
      .throwOnError();
    if (data.length === 0) throw new Error('Somebody has sent or closed this line meanwhile.');
  });
  lastWrite = write.catch(() => {});
  return write;
}

/** For a line of an order that was never paid through the payment service. */
export const markItemRefundedNoCharge = (id: string): Promise<void> =>
  updateAdminOrderItem(id, { status: 'Refunded', refund_id: `manual_${Date.now()}` });
