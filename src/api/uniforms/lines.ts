import { isUnanswered, sendInTurn } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

import { tellOfOrders } from './order';

type ItemChange = 'packed' | 'status' | 'size' | 'product' | 'refunded';

async function changeItem(id: string, change: ItemChange, value?: string): Promise<void> {
  await sendInTurn(`uniform item ${id}`, () =>
    getDataClient().rpc('change_uniform_item', { p_id: id, p_change: change, p_value: value }).throwOnError(),
  );
}

/** For changes that only show once the order has been read again. */
async function correctItem(id: string, change: ItemChange, value?: string): Promise<void> {
  await changeItem(id, change, value);
  tellOfOrders();
}

export const setItemStatus = (id: string, status: 'Pending' | 'Unavailable') =>
  correctItem(id, 'status', status);
export const setItemSize = (id: string, size: string) => correctItem(id, 'size', size);
/** The line keeps its price, size and status. */
export const swapItem = (id: string, productId: string) => correctItem(id, 'product', productId);
/** For a line of an order that was never paid through the payment service. */
export const markItemRefundedNoCharge = (id: string) => correctItem(id, 'refunded');

let lastWrite: Promise<void> = Promise.resolve();

/**
 * Taps are sent one after the other, so that the last one is what stays. A line that has been sent meanwhile isn't packed
 * again. When an answer is missing, the taps behind it fail too, so that nobody waits for each of them.
 */
export function packItem(id: string, isPacked: boolean): Promise<void> {
  const write = lastWrite.then(() => changeItem(id, 'packed', String(isPacked)));
  const settled = write.catch((failure) => {
    if (isUnanswered(failure)) throw failure;
  });
  lastWrite = settled;
  settled.catch(() => {
    if (lastWrite === settled) lastWrite = Promise.resolve();
  });
  return write;
}
