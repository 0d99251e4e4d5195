/*
 * Keeps a shopping cart as a plain list of lines and works out what it costs. Changes go through
 * the reducer, which finds a line by product id, size and color and returns a list without
 * altering the one it was given. Lines hold the product as it was when added, so they are matched
 * with the current catalogue before prices and availability can be relied on.
 */
import type { MyUniformOrder } from './myOrders';
import type { StoreProduct } from './products';

export interface CartItem {
  product: StoreProduct;
  /** Null for a product that has none. */
  size: string | null;
  color: string | null;
  qty: number;
}

/** Picks of the same product, size and color are one line. */
export interface CartLineKey {
  productId: string;
  size: string | null;
  color: string | null;
}

export type CartAction =
  | { type: 'ADD'; product: StoreProduct; size: string | null; color: string | null }
  | ({ type: 'SET_QTY'; qty: number } & CartLineKey)
  | ({ type: 'REMOVE' } & CartLineKey)
  | { type: 'CLEAR' }
  /** What has been bought leaves the cart; what was added since stays. */
  | { type: 'TAKE_OUT'; order: Pick<MyUniformOrder, 'items'> };

export function cartReducer(items: readonly CartItem[], action: CartAction): readonly CartItem[] {
  switch (action.type) {
    case 'ADD': {
      const { product, size, color } = action;
      const key = { productId: product.id, size, color };
      const line = items.find(isLine(key));
      // A repeated pick only raises the quantity: the line keeps its place and the product details
      // it was first added with.
      return line ? withQty(items, key, line.qty + 1) : [...items, { product, size, color, qty: 1 }];
    }
    case 'SET_QTY':
      return withQty(items, action, action.qty);
    case 'REMOVE':
      return withQty(items, action, 0);
    case 'CLEAR':
      return [];
    case 'TAKE_OUT':
      return action.order.items.reduce((left, { productId, item, size, color, qty }) => {
        // Ordered lines may have no product id or an empty size, while the cart uses null for
        // none. Without this, '' would never match null.
        const key = { productId: productId ?? item, size: size || null, color: color || null };
        const line = left.find(isLine(key));
        // With 3 in the cart and 2 bought, 1 stays; with 1 and 2, the result is -1 and the line
        // goes.
        return line ? withQty(left, key, line.qty - qty) : left;
      }, items);
    default:
      return items;
  }
}

const isLine =
  ({ productId, size, color }: CartLineKey) =>
  (item: CartItem) =>
    item.product.id === productId && item.size === size && item.color === color;

function withQty(items: readonly CartItem[], key: CartLineKey, qty: number): readonly CartItem[] {
  const isMeant = isLine(key);
  if (qty <= 0) return items.filter((item) => !isMeant(item));
  // Lines are copied, not changed in place, and a key that matches none leaves them all as they
  // are.
  return items.map((item) => (isMeant(item) ? { ...item, qty } : item));
}

/** The items with their products as the store has them now: that price is charged. */
export function asInCatalogue(items: readonly CartItem[], products: readonly StoreProduct[]): CartItem[] {
  const sold = new Map(products.map((product) => [product.id, product]));
  // A product missing from the catalogue keeps its line but becomes inactive, so it can still be
  // shown while the subtotal skips it.
  return items.map((item) => ({
    ...item,
    product: sold.get(item.product.id) ?? { ...item.product, status: 'Inactive' },
  }));
}

/** Whether the item can still be bought in the picked size and color. */
export function isOffered({ product, size, color }: CartItem): boolean {
  const { status, hasSizes, availableSizes, availableColors } = product;
  return (
    status === 'Active' &&
    (hasSizes ? size !== null && availableSizes.includes(size) : size === null) &&
    (availableColors.length > 0 ? color !== null && availableColors.includes(color) : color === null)
  );
}

export const lineTotalCents = ({ product, qty }: CartItem) => product.price * qty;

/**
 * In cents, without the lines that can't be bought. The count below includes them.
 */
export const subtotalOf = (items: readonly CartItem[]) =>
  items.filter(isOffered).reduce((sum, item) => sum + lineTotalCents(item), 0);

export const countOf = (items: readonly CartItem[]) => items.reduce((sum, { qty }) => sum + qty, 0);
