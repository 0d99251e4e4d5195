import { askFunction } from '@/services/askFunction';

import { tellOfOrders, type UniformOrder } from './order';

type Payment = Pick<UniformOrder, 'bubbleId' | 'chargeId' | 'stripePaymentIntentId'>;
/**
 * The order as its manager saw it. If more was refunded since, nothing happens: a colleague may have meant the same money. A
 * whole order isn't refunded either if some of it has been sent since.
 */
type Seen = Payment & Pick<UniformOrder, 'items' | 'refunded' | 'shipments'>;

/** A refund that is asked for again with the same key is made only once. */
export async function processStripeItemRefund(
  order: Seen,
  itemId: string,
  amountCents: number,
  key: string,
): Promise<void> {
  const seen = order.items.find(({ id }) => id === itemId)?.refunded;
  const refund = { item_id: itemId, ...paymentOf(order), amount_cents: amountCents, refunded_cents: seen };
  await ask({ action: 'refund', ...refund }, key);
}

/** Refunds all that is left. Returns how many cents that was, if the server tells. */
export async function processStripeOrderRefund(order: Seen, key: string): Promise<number | null> {
  const { amount_cents: cents } = await ask({ action: 'refund', ...allOf(order) }, key);
  return typeof cents === 'number' ? cents : null;
}

/** The money goes back first. An order whose money is refused isn't cancelled. */
export async function cancelAdminOrder(order: Seen, key: string): Promise<void> {
  await ask({ action: 'cancel', ...allOf(order) }, key);
}

const allOf = (order: Seen) => ({
  ...paymentOf(order),
  refunded_cents: order.refunded,
  sent_shipments: order.shipments.filter(({ fulfillmentDate }) => fulfillmentDate).length,
});

/** The local back end finds the payment by the order. Others may need it in the request. */
const paymentOf = ({ bubbleId, chargeId, stripePaymentIntentId }: Payment) => ({
  bubble_order_id: bubbleId,
  charge_id: chargeId ?? undefined,
  payment_intent_id: stripePaymentIntentId ?? undefined,
});

async function ask(request: object, key: string): Promise<Record<string, unknown>> {
  try {
    // The money may already be on its way: with the same key it isn't sent twice.
    return await askFunction('manage-order', { ...request, idempotency_key: key }, 'Refund failed');
  } finally {
    // Also after a failure: somebody else may have been quicker.
    tellOfOrders();
  }
}
