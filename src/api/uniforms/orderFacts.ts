import { orderAmountToCents } from './amounts';
import { ITEM_COLUMNS, mapItems, type ItemRow, type UniformOrderItem } from './items';

/** What its buyer and the office both see of an order. */
export interface OrderFacts {
  /** The row id, by which the order is changed. */
  id: string;
  /** The legacy id, by which everything else names the order. */
  bubbleId: string;
  /** The number that people see; 0 when it has none. */
  orderId: number;
  status: string;
  paymentStatus: string;
  /** In cents. */
  orderTotal: number;
  stripePaymentIntentId: string | null;
  /** When it was placed: older orders came into this table later. */
  createdDate: string | null;
  items: UniformOrderItem[];
}

export const ORDER_COLUMNS =
  `id, bubble_id, order_id, status, payment_status, order_total, stripe_payment_intent_id, created_date,
  ${ITEM_COLUMNS}` as const;

interface OrderRow {
  id: string;
  bubble_id: string;
  order_id: number | null;
  status: string | null;
  payment_status: string | null;
  order_total: number | null;
  stripe_payment_intent_id: string | null;
  created_date: string | null;
  order_items: ItemRow[];
}

export const mapOrder = (row: OrderRow): OrderFacts => ({
  id: row.id,
  bubbleId: row.bubble_id,
  orderId: row.order_id ?? 0,
  status: row.status || 'Pending',
  paymentStatus: row.payment_status ?? '',
  orderTotal: orderAmountToCents(row.bubble_id, row.order_total),
  stripePaymentIntentId: row.stripe_payment_intent_id,
  createdDate: row.created_date,
  items: mapItems(row.bubble_id, row.order_items),
});
