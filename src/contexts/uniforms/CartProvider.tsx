import { createContext, useContext, useEffect, type ReactNode } from 'react';

import { asInCatalogue, countOf, subtotalOf, type CartItem } from '@/api/uniforms/cart';
import { myOrders } from '@/api/uniforms/myOrders';
import { storeProducts, type StoreProduct } from '@/api/uniforms/products';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import { useStore } from '@/lib/state/store';

import { useLoaded } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';
import { cart, changeCart, startCheckout, takeOutPaid, takeUpCart } from './cart';

interface Buyer {
  account: AccountId | null;
  legacyId: LegacyUserId | null;
}

const BuyerContext = createContext<Buyer | null>(null);

/** Tells whose cart the screens of the store show. */
export function CartProvider({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  return (
    <BuyerContext value={{ account: user?.chatUserId || null, legacyId: user?.userId || null }}>
      {children}
    </BuyerContext>
  );
}

export interface CartContextValue {
  items: readonly CartItem[];
  /** Pieces, not lines. */
  totalCount: number;
  subtotalCents: number;
  /** Adds one piece. */
  addItem(product: StoreProduct, size: string | null, color: string | null): void;
  removeItem(productId: string, size: string | null, color: string | null): void;
  /** A quantity of zero or less removes the line. */
  setQty(productId: string, size: string | null, color: string | null, qty: number): void;
  clearCart(): void;
  /** Returns the address of the payment page, or false if there is none. */
  checkout(): Promise<string | false>;
}

const OPERATIONS = {
  addItem: (product, size, color) => changeCart({ type: 'ADD', product, size, color }),
  removeItem: (productId, size, color) => changeCart({ type: 'REMOVE', productId, size, color }),
  setQty: (productId, size, color, qty) => changeCart({ type: 'SET_QTY', productId, size, color, qty }),
  clearCart: () => changeCart({ type: 'CLEAR' }),
} satisfies Omit<CartContextValue, 'items' | 'totalCount' | 'subtotalCents' | 'checkout'>;

/** The signed-in user's cart, for the screens of the store. What has been paid meanwhile leaves the cart. */
export function useCart(): CartContextValue {
  const buyer = useContext(BuyerContext);
  if (!buyer) throw new Error('useCart must be used inside CartProvider');
  const { account, legacyId } = buyer;
  useEffect(() => {
    if (account) takeUpCart(account);
  }, [account]);
  const { owner, items: held, ordersBefore } = useStore(cart);
  const isOwn = owner === account;

  const { data: orders } = useLoaded(isOwn && ordersBefore && legacyId ? myOrders(legacyId) : null);
  useEffect(() => {
    if (orders) takeOutPaid(orders);
  }, [orders]);

  const { data: products } = useLoaded(storeProducts);
  const own = isOwn ? held : [];
  const items = products ? asInCatalogue(own, products) : own;
  return {
    items,
    totalCount: countOf(items),
    subtotalCents: subtotalOf(items),
    ...OPERATIONS,
    checkout: async () => (isOwn && legacyId ? startCheckout(legacyId) : false),
  };
}
