import { DROP_OFF_CITY } from '@/services/config';
import type { ThemeColor } from '@/theme/tokens';

/** In the order in which they are offered. Stored orders may have other statuses. */
export const ORDER_STATUSES = [
  'Pending',
  'Acknowledged',
  'On Hold',
  'Shipped',
  'Delivered',
  'Cancelled',
] as const;

export type OrderStatus = (typeof ORDER_STATUSES)[number];

const plain = (text: string | null | undefined) => (text ?? '').trim().toLowerCase();

const NOT_ACTIONABLE = ['refunded', 'partially refunded', 'cancelled', 'canceled', 'unavailable'];
const SENT = ['fulfilled', 'completed'];

/** Whether a line is neither refunded, cancelled nor unavailable. */
export const isItemActionable = (status: string): boolean => !NOT_ACTIONABLE.includes(plain(status));
export const isItemUnavailable = (status: string): boolean => plain(status) === 'unavailable';
/** Whether a line was shipped or handed over. */
export const isItemSent = (status: string): boolean => SENT.includes(plain(status));
export const isItemPacked = (status: string): boolean => plain(status) === 'packed' || isItemSent(status);
/** Whether a shipment can contain a line with this status. */
export const isItemShippable = (status: string): boolean =>
  !['fulfilled', 'refunded', 'cancelled', 'canceled', 'unavailable'].includes(plain(status));

export function packProgress(items: readonly { status: string }[]) {
  const packable = items.filter(({ status }) => isItemActionable(status));
  const packed = packable.filter(({ status }) => isItemPacked(status)).length;
  return { packed, packable: packable.length, done: packable.length > 0 && packed === packable.length };
}

/** Whether the order was cancelled or refunded as a whole. */
export const isOrderOver = (status: string): boolean =>
  ['cancelled', 'canceled', 'refunded'].includes(plain(status));

const LOOKS: Partial<Record<string, { label: string; color: ThemeColor }>> = {
  pending: { label: 'Pending', color: 'orderPending' },
  acknowledged: { label: 'Acknowledged', color: 'alert' },
  'in progress': { label: 'In Progress', color: 'alert' },
  'on hold': { label: 'On Hold', color: 'textMuted' },
  packed: { label: 'Packed', color: 'alert' },
  shipped: { label: 'Shipped', color: 'orderFulfilled' },
  fulfilled: { label: 'Fulfilled', color: 'orderFulfilled' },
  completed: { label: 'Completed', color: 'orderFulfilled' },
  delivered: { label: 'Delivered', color: 'success' },
  cancelled: { label: 'Cancelled', color: 'destructive' },
  canceled: { label: 'Cancelled', color: 'destructive' },
  refunded: { label: 'Refunded', color: 'destructive' },
  'partially refunded': { label: 'Partially Refunded', color: 'destructive' },
  unavailable: { label: 'Unavailable', color: 'destructive' },
};

export const normalizeStatus = (status: string): string => LOOKS[plain(status)]?.label ?? status;
export const statusColor = (status: string): ThemeColor => LOOKS[plain(status)]?.color ?? 'textMuted';

export const ISSUE_ON_SHIFT = 'Issue on Shift';
const LOCAL_DROP_OFF = `Local Drop-off (${DROP_OFF_CITY})`;

export const SHIP_METHODS = [
  'Ship via USPS',
  'Ship via UPS',
  'Ship via FedEx',
  ISSUE_ON_SHIFT,
  LOCAL_DROP_OFF,
] as const;

const IN_PERSON = /^(issue on shift|local drop-off.*)?$/;

/** Whether a carrier brings the uniforms. Otherwise they are handed over in person. */
export function isCarrierMethod(method: string | null): boolean {
  return !IN_PERSON.test(plain(method));
}
