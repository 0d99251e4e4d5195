import { orderAmountToCents } from './amounts';

/** One line of an order. */
export interface UniformOrderItem {
  id: string;
  bubbleId: string | null;
  productId: string | null;
  /** The product as the order names it. To show it, use `resolveItemName`. */
  item: string;
  /** Null when the product is in the catalogue no more. */
  productName: string | null;
  size: string | null;
  color: string | null;
  qty: number;
  /** In cents. */
  lineTotal: number;
  /** How much of the line was refunded, in cents. */
  refunded: number;
  status: string;
}

/** The columns of an order's lines, for reads of orders. */
export const ITEM_COLUMNS =
  'order_items(id, bubble_id, product_id, item, size, notes, qty, line_total, refunded, status, place, products(name))';

export interface ItemRow {
  id: string;
  bubble_id: string | null;
  product_id: string | null;
  item: string | null;
  size: string | null;
  notes: string | null;
  qty: number | null;
  line_total: number | null;
  refunded: number;
  status: string | null;
  place: number;
  /** The client's types know no relation to products, since the catalog is a view. */
  products: unknown;
}

export function mapItems(orderLegacyId: string, rows: ItemRow[]): UniformOrderItem[] {
  return [...rows]
    .sort((a, b) => a.place - b.place || a.id.localeCompare(b.id))
    .map((row) => ({
      id: row.id,
      bubbleId: row.bubble_id,
      productId: row.product_id,
      item: row.item ?? '',
      productName: (row.products as { name: string | null } | null)?.name || null,
      size: row.size,
      color: colorIn(row.notes),
      qty: row.qty ?? 1,
      lineTotal: orderAmountToCents(orderLegacyId, row.line_total),
      refunded: row.refunded,
      status: row.status || 'Pending',
    }));
}

const COLOR_PREFIX = 'color:';

function colorIn(notes: string | null): string | null {
  return notes?.startsWith(COLOR_PREFIX) ? notes.slice(COLOR_PREFIX.length).trim() || null : null;
}

export function resolveItemName({
  productName,
  item,
}: Pick<UniformOrderItem, 'productName' | 'item'>): string {
  return productName ?? (item || 'Unknown Product');
}
