import type { LegacyUserId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { askToWriteOver } from '@/services/ask';
import { lookBeforeTelling, sendAgainIfLost, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, queries, type Read } from '@/services/data/reads';
import { saveSharedText, type OwnText } from '@/services/data/sharedText';
import { ChangedMeanwhile, writeUnlessChanged } from '@/services/unsent/writeUnlessChanged';
import { getDataClient } from '@/services/supabaseData';

import { mapOrder, ORDER_COLUMNS, type OrderFacts } from './orderFacts';
import type { PlannedHandoff } from './orders';
import { isCarrierMethod, isItemUnavailable, isOrderOver, type OrderStatus } from './status';

export interface OrderCustomer {
  bubbleUserId: LegacyUserId | null;
  fullName: string | null;
  email: string | null;
  homeStateId: string | null;
}

export interface OrderLogEntry {
  id: string;
  log: string;
  /** The writer's name. Null for the system's entries, and if the writer is no longer known. */
  author: string | null;
  createdDate: string | null;
}

export interface UniformShipment extends PlannedHandoff {
  id: string;
  shipMethod: string | null;
  shipTracking: string | null;
  /** In dollars. */
  shipCost: number | null;
  /** The order's lines, by either of their ids. */
  itemsContained: string[];
  fulfillmentDate: string | null;
  deliveredDate: string | null;
}

/** One order with all that belongs to it. */
export interface UniformOrder extends OrderFacts {
  /** How much of the total was refunded, in cents. */
  refunded: number;
  shippingAddress: string | null;
  chargeId: string | null;
  notes: string | null;
  customer: OrderCustomer;
  /** The newest first, like `shipments`. */
  logs: OrderLogEntry[];
  shipments: UniformShipment[];
}

/** Null when there is no such order, or it isn't the user's to see. */
export const uniformOrder = (bubbleId: string): Read<UniformOrder | null> => ({
  name: ['uniform-order', bubbleId],
  load: () => fetchOrder(bubbleId),
  follows: [
    { table: 'orders', filter: `bubble_id=eq.${bubbleId}` },
    { table: 'order_items', filter: `parent_order=eq.${bubbleId}` },
    { table: 'uniform_shipments', filter: `parent_order=eq.${bubbleId}` },
  ],
  isToldInPart: true,
});

const COLUMNS = `${ORDER_COLUMNS}, refunded, shipping_address, charge_id, notes, customer,
  order_logs(id, log, created_by, created_date),
  uniform_shipments(id, ship_method, ship_tracking, ship_cost, items_contained, fulfillment_date, delivered_date,
    scheduled_date, shift_event_name, shift_venue_name, shift_time_zone)` as const;

export async function fetchOrder(bubbleId: string): Promise<UniformOrder | null> {
  const { data: row } = await getDataClient()
    .from('orders')
    .select(COLUMNS)
    .eq('bubble_id', bubbleId)
    .order('created_date', { referencedTable: 'order_logs', ascending: false })
    .order('created_date', { referencedTable: 'uniform_shipments', ascending: false, nullsFirst: false })
    .maybeSingle()
    .throwOnError();
  if (!row) return null;
  const people = await fetchPeople([row.customer, ...row.order_logs.map((entry) => entry.created_by)]);
  const customer = people.get(row.customer ?? '');
  return {
    ...mapOrder(row),
    refunded: row.refunded,
    shippingAddress: row.shipping_address,
    chargeId: row.charge_id,
    notes: row.notes,
    customer: {
      bubbleUserId: row.customer,
      fullName: customer?.full_name ?? null,
      email: customer?.email ?? null,
      homeStateId: customer?.home_state_id ?? null,
    },
    logs: row.order_logs.map((entry) => ({
      id: entry.id,
      log: entry.log,
      author: people.get(entry.created_by ?? '')?.full_name ?? null,
      createdDate: entry.created_date,
    })),
    shipments: row.uniform_shipments.map((shipment) => ({
      id: shipment.id,
      shipMethod: shipment.ship_method,
      shipTracking: shipment.ship_tracking,
      shipCost: shipment.ship_cost === null ? null : Number(shipment.ship_cost),
      itemsContained: shipment.items_contained,
      fulfillmentDate: shipment.fulfillment_date,
      deliveredDate: shipment.delivered_date,
      scheduledDate: shipment.scheduled_date,
      shiftEventName: shipment.shift_event_name,
      shiftVenueName: shipment.shift_venue_name,
      shiftTimeZone: shipment.shift_time_zone,
    })),
  };
}

async function fetchPeople(ids: (string | null)[]) {
  const named = [...new Set(ids)].filter((id) => id !== null && id !== '');
  if (named.length === 0) return new Map<string, never>();
  const { data } = await getDataClient()
    .from('users')
    .select('bubble_user_id, full_name, email, home_state_id')
    .in('bubble_user_id', named);
  // An order without names is better than none.
  return new Map((data ?? []).map((person) => [person.bubble_user_id!, person]));
}

/** Whether the order has a payment that can be refunded. */
export function orderIsRefundable(order: Pick<UniformOrder, 'chargeId' | 'stripePaymentIntentId'>): boolean {
  return Boolean(order.chargeId || order.stripePaymentIntentId);
}

/** How much of the total can still be refunded, in cents. Older orders only tell that all of it was. */
export const refundableRest = ({
  paymentStatus,
  orderTotal,
  refunded,
}: Pick<UniformOrder, 'paymentStatus' | 'orderTotal' | 'refunded'>): number =>
  paymentStatus.trim().toLowerCase() === 'refunded' ? 0 : orderTotal - refunded;

/**
 * How much the buyer has paid for nothing, in cents: the order was cancelled, or some of it is unavailable. Lists get this
 * amount from the server.
 */
export function notRefunded(order: UniformOrder): number {
  if (!orderIsRefundable(order)) return 0;
  const rest = refundableRest(order);
  if (isOrderOver(order.status)) return rest;
  const unavailable = order.items.filter(({ status }) => isItemUnavailable(status));
  return Math.min(
    rest,
    unavailable.reduce((sum, { lineTotal, refunded }) => sum + lineTotal - refunded, 0),
  );
}

/** The hand-off that comes next; those without a time last. */
export function nextHandoff(shipments: readonly UniformShipment[]): UniformShipment | undefined {
  const open = shipments.filter(
    ({ deliveredDate, shipMethod }) => !deliveredDate && !isCarrierMethod(shipMethod),
  );
  const timeOf = ({ scheduledDate }: UniformShipment) =>
    scheduledDate ? Date.parse(scheduledDate) : Infinity;
  return open.sort((a, b) => timeOf(a) - timeOf(b) || 0)[0];
}

interface OrderChanges {
  status?: OrderStatus;
  shipping_address?: string;
  notes?: string;
}

/** A change may be stored although all answers got lost, so this looks before it fails. */
const sendAndLook = (send: () => Promise<boolean>, isStored: () => Promise<boolean>): Promise<boolean> =>
  sendAgainIfLost(send).catch(async (failure: unknown) => {
    if (await lookBeforeTelling(failure, isStored)) return true;
    throw failure;
  });

/** For `asRead` see `writeUnlessChanged`. */
export async function updateAdminOrder(
  id: string,
  changes: OrderChanges,
  asRead?: Record<string, string | null>,
): Promise<void> {
  const isThere = await sendAndLook(
    () => writeUnlessChanged('orders', id, changes, asRead),
    async () => {
      const orders = getDataClient().from('orders').select('status, shipping_address, notes');
      const { data: now } = await orders.eq('id', id).single().throwOnError();
      return Object.entries(changes).every(([name, value]) => now[name as keyof OrderChanges] === value);
    },
  );
  if (!isThere) throw new Error('This order no longer exists, or you can no longer change it.');
  tellOfOrders();
}

/** Asks before writing over what a colleague has changed since the order was `seen`. False if their change is to stay. */
export async function replaceInOrder(
  id: string,
  changes: OrderChanges,
  seen: Record<string, string | null>,
): Promise<boolean> {
  try {
    await updateAdminOrder(id, changes, seen);
  } catch (failure) {
    if (!(failure instanceof ChangedMeanwhile)) throw failure;
    if (!(await askToWriteOver())) return false;
    await updateAdminOrder(id, changes);
  }
  return true;
}

/** False if the address that a colleague has entered is to stay. */
export async function saveOrderText(
  { id, bubbleId }: UniformOrder,
  column: 'notes' | 'shipping_address',
  mine: OwnText,
): Promise<boolean> {
  let now: string | null = null;
  const text = await saveSharedText(mine, {
    async read() {
      const orders = getDataClient().from('orders').select('notes, shippingAddress:shipping_address');
      const { data: texts } = await orders.eq('id', id).maybeSingle().throwOnError();
      queries.setQueryData<UniformOrder | null>(
        uniformOrder(bubbleId).name,
        (order) => order && { ...order, ...texts },
      );
      now = (column === 'notes' ? texts?.notes : texts?.shippingAddress) ?? null;
      return now ?? '';
    },
    write: (merged) => updateAdminOrder(id, { [column]: merged }, { [column]: now }),
  });
  return text !== false;
}

/** An entry that is sent again with the same id is stored only once. */
export async function insertAdminOrderLog(bubbleId: string, log: string, id = randomUuid()): Promise<void> {
  const logs = () => getDataClient().from('order_logs');
  await sendAndLook(
    async () => {
      throwUnlessKnown((await logs().insert({ id, parent_order: bubbleId, log })).error);
      return true;
    },
    async () => (await logs().select('id').eq('id', id).throwOnError()).data.length > 0,
  );
  tellOfOrders();
}

/** Orders that somebody else has acknowledged meanwhile stay as they are. */
export async function acknowledgeOrders(ids: string[]): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient().rpc('acknowledge_uniform_orders', { p_ids: ids }).throwOnError(),
  );
  tellOfOrders();
}

export function tellOfOrders(): void {
  changed('uniform-orders');
  changed('uniform-order');
}
