import { cartReducer, type CartAction, type CartItem } from '@/api/uniforms/cart';
import { createCheckout } from '@/api/uniforms/checkout';
import { myOrders, type MyUniformOrder } from '@/api/uniforms/myOrders';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import { createStore } from '@/lib/state/store';
import { showAlert } from '@/services/alert';
import { changed, loadNow } from '@/services/data/reads';
import { unsentStorage } from '@/services/unsent/unsentStorage';

interface KeptCart {
  items: readonly CartItem[];
  /**
   * The buyer's orders that the cart already takes into account. Any other one has been paid since. Null before a checkout.
   */
  ordersBefore: readonly string[] | null;
}

const EMPTY: KeptCart = { items: [], ordersBefore: null };
const KEY = 'cart';

/** What somebody has picked in the store. It stays on this phone until its order exists. */
export const cart = createStore<KeptCart & { owner: AccountId | null }>({ ...EMPTY, owner: null });

let phoneStore: ReturnType<typeof unsentStorage<KeptCart>> | null = null;
let reading = Promise.resolve();

/** Shows this person's cart. Nobody else on this phone sees it. */
export function takeUpCart(owner: AccountId): void {
  if (phoneStore?.isOf(owner)) return;
  const own = (phoneStore = unsentStorage<KeptCart>(owner, KEY));
  cart.change({ ...EMPTY, owner });
  reading = own.readAll().then(
    ([kept]) => {
      if (kept && phoneStore === own) cart.change(kept[1]);
    },
    () => {},
  );
}

export function changeCart(action: CartAction): void {
  const { owner } = cart.current();
  // A change that comes before the stored cart was read is made on top of it.
  void reading.then(() => {
    if (cart.current().owner === owner) keep({ items: cartReducer(cart.current().items, action) });
  });
}

function keep(changes: Partial<KeptCart>): void {
  cart.change(changes);
  const { items, ordersBefore } = cart.current();
  if (items.length > 0) return phoneStore?.keep(KEY, { items, ordersBefore });
  cart.change(EMPTY);
  phoneStore?.drop(KEY);
}

/** Takes out what has been paid since the last checkout. */
export function takeOutPaid(orders: readonly MyUniformOrder[]): void {
  const { items, ordersBefore } = cart.current();
  const paid = paidSince(ordersBefore, orders);
  if (paid.length === 0) return;
  keep({
    items: paid.reduce((left, order) => cartReducer(left, { type: 'TAKE_OUT', order }), items),
    ordersBefore: orders.map(({ id }) => id),
  });
}

const paidSince = (before: readonly string[] | null, orders: readonly MyUniformOrder[]) =>
  before ? orders.filter(({ id }) => !before.includes(id)) : [];

/**
 * Begins a checkout, and returns the address of the payment page. False if the last checkout has been paid meanwhile, which
 * the buyer is told, or if somebody else has signed in.
 */
export async function startCheckout(buyer: LegacyUserId): Promise<string | false> {
  const { owner, items, ordersBefore } = cart.current();
  const [orders, address] = await Promise.all([
    loadNow(myOrders(buyer)),
    createCheckout(items).catch((refusal) => {
      // Loads the products again, so that the cart marks those that are no longer sold.
      changed('uniform-products');
      throw refusal;
    }),
  ]);
  if (cart.current().owner !== owner) return false;
  takeOutPaid(orders);
  if (paidSince(ordersBefore, orders).length > 0) {
    showAlert(
      'Already ordered',
      'Your last payment went through, and its order is under "My Orders". Your cart holds what you added since.',
    );
    return false;
  }
  keep({ ordersBefore: orders.map(({ id }) => id) });
  return address;
}
