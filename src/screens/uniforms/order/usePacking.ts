import { useState } from 'react';

import type { UniformOrderItem } from '@/api/uniforms/items';
import { packItem } from '@/api/uniforms/lines';
import { uniformOrder, type UniformOrder } from '@/api/uniforms/order';
import { isItemPacked } from '@/api/uniforms/status';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { showAlert } from '@/services/alert';
import { waitingAlerts } from '@/services/alertQueue';
import { attempt } from '@/services/attempt';

interface Tick {
  status: 'Packed' | 'Pending';
}

/** The order's items with their ticks. A tick shows at once, and is taken back if it can't be saved. */
export function usePacking(order: UniformOrder) {
  const [ticks, setTicks] = useState<Partial<Record<string, Tick>>>({});
  const items = order.items.map((item) => ({ ...item, ...ticks[item.id] }));

  async function toggle({ id, status }: UniformOrderItem): Promise<void> {
    const isPacked = !isItemPacked(status);
    const tick: Tick = { status: isPacked ? 'Packed' : 'Pending' };
    setTicks((held) => ({ ...held, [id]: tick }));
    const isDone = await attempt(() => packItem(id, isPacked), {
      failureTitle: 'Error',
      failureMessage: 'Could not update the item. Please try again.',
      tell: tellOnce,
    });
    if (isDone)
      await showAtOnce(
        uniformOrder(order.bubbleId),
        (stored) => withTick(stored, id, tick),
        async () => {},
      );
    setTicks((held) => (held[id] === tick ? { ...held, [id]: undefined } : held));
  }
  return { items, toggle, isPacking: Object.values(ticks).some(Boolean) };
}

const withTick = (order: UniformOrder | null, id: string, tick: Tick) =>
  order && { ...order, items: order.items.map((item) => (item.id === id ? { ...item, ...tick } : item)) };

/** Doesn't repeat an alert that is still open: ten quick ticks without a network all fail for the same reason. */
function tellOnce(title: string, message: string): void {
  const isTold = waitingAlerts().some((alert) => alert.title === title && alert.message === message);
  if (!isTold) showAlert(title, message);
}
