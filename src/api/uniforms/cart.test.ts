/*
 * Runs lists of actions through the cart's reducer, starting from an empty cart, and checks the
 * lines that remain, their order and the sums. Products and ordered lines come from small builders
 * that fill in defaults, and carts are compared as short strings, so an expectation reads like
 * "shirt M 2".
 */
import {
  asInCatalogue,
  cartReducer,
  countOf,
  isOffered,
  subtotalOf,
  type CartAction,
  type CartItem,
} from './cart';
import type { UniformOrderItem } from './items';
import type { StoreProduct } from './products';

const product = (id: string, fields: Partial<StoreProduct> = {}): StoreProduct => ({
  id,
  name: id,
  description: null,
  price: 2500,
  image: null,
  itemNumber: null,
  hasSizes: true,
  availableSizes: ['M', 'L'],
  availableColors: [],
  status: 'Active',
  ...fields,
});
const shirt = product('shirt');
const badge = product('badge', { price: 999, hasSizes: false });

const add = (of: StoreProduct, size: string | null = null, color: string | null = null): CartAction => ({
  type: 'ADD',
  product: of,
  size,
  color,
});
const after = (...actions: CartAction[]) => actions.reduce(cartReducer, [] as readonly CartItem[]);
/**
 * Null sizes and colors are left out, so a badge without either reads "badge 1".
 */
const lines = (items: readonly CartItem[]) =>
  items.map(({ product: { id }, size, color, qty }) => [id, size, color, qty].filter(Boolean).join(' '));

const ordered = (productId: string, size: string | null, qty: number) =>
  ({ productId, item: productId, size, color: null, qty }) as UniformOrderItem;

test('one line for each product, size and colour', () => {
  const cart = after(add(shirt, 'M'), add(badge), add(shirt, 'L'), add(shirt, 'M'), add(shirt, 'M', 'Navy'));
  expect(lines(cart)).toEqual(['shirt M 2', 'badge 1', 'shirt L 1', 'shirt M Navy 1']);
  expect(countOf(cart)).toBe(5);

  // A new quantity must leave the line at its place, and 0 must remove it.
  const changed = cartReducer(cart, { type: 'SET_QTY', productId: 'shirt', size: 'L', color: null, qty: 3 });
  expect(lines(changed)).toEqual(['shirt M 2', 'badge 1', 'shirt L 3', 'shirt M Navy 1']);
  const gone = cartReducer(changed, { type: 'SET_QTY', productId: 'shirt', size: 'M', color: null, qty: 0 });
  expect(lines(gone)).toEqual(['badge 1', 'shirt L 3', 'shirt M Navy 1']);
});

test('an order takes out what was paid, and leaves what was added since', () => {
  const cart = after(add(shirt, 'M'), add(shirt, 'M'), add(shirt, 'L'), add(badge));
  // One of two shirts is paid, so one stays. The badge's empty size must match null, and 4 paid
  // against 1 in the cart removes the line. The cap was never in the cart and changes nothing.
  const order = { items: [ordered('shirt', 'M', 1), ordered('badge', '', 4), ordered('cap', null, 1)] };
  expect(lines(cartReducer(cart, { type: 'TAKE_OUT', order }))).toEqual(['shirt M 1', 'shirt L 1']);
});

test('costs what the catalogue says, and shows what it has dropped', () => {
  const cart = after(add(shirt, 'M'), add(shirt, 'L'), add(badge));
  const now = asInCatalogue(cart, [product('shirt', { price: 3000, availableSizes: ['L', 'XL'] })]);
  // Size M and the badge are gone from the catalogue, so only the L shirt counts, at its new
  // price.
  expect([subtotalOf(cart), subtotalOf(now)]).toEqual([2 * 2500 + 999, 3000]);
  expect(now.map(isOffered)).toEqual([false, true, false]);
});
