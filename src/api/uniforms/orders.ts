import type { PagedRead, Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { orderAmountToCents } from './amounts';

/** Where an order waits for its next step. */
export type OrderSection = 'new' | 'pending' | 'onhold' | 'shipments' | 'deliveries' | 'history';
export type PipelineCounts = Record<OrderSection, number>;

/** A hand-off moves with its shift, and that changes no row of `orders`. */
const FOLLOWS = [{ table: 'orders' }, { table: 'uniform_shipments' }] as const;
const PAGE_SIZE = 30;

/** How many orders wait in each section. One with an open hand-off is also in "deliveries" while its rest is packed. */
export const uniformPipeline: Read<PipelineCounts> = {
  name: ['uniform-orders', 'pipeline'],
  async load() {
    const { data } = await getDataClient().rpc('get_uniform_pipeline').throwOnError();
    const none = { new: 0, pending: 0, onhold: 0, shipments: 0, deliveries: 0, history: 0 };
    return { ...none, ...Object.fromEntries(data.map(({ section, orders }) => [section, orders])) };
  },
  follows: FOLLOWS,
  isKept: true,
};

/** An order as the lists show it. */
export interface UniformOrderSummary {
  id: string;
  bubbleId: string;
  orderId: number;
  status: string;
  /** In cents. */
  orderTotal: number;
  /** In cents: what its buyer has paid for nothing. */
  notRefunded: number;
  notes: string | null;
  customerName: string | null;
  homeStateId: string | null;
  lineCount: number;
  /** The hand-off that comes next, in the section "deliveries". */
  handoff: PlannedHandoff;
}

export interface PlannedHandoff {
  scheduledDate: string | null;
  shiftEventName: string | null;
  shiftVenueName: string | null;
  shiftTimeZone: string | null;
}

/** The newest first; deliveries in the order of their hand-offs. */
export const ordersIn = (section: OrderSection) => orderPages({ section });

/** Orders in every state, by their number or their buyer's name. */
export const ordersLike = (search: string) => orderPages({ search });

function orderPages({
  section,
  search = '',
}: {
  section?: OrderSection;
  search?: string;
}): PagedRead<UniformOrderSummary> {
  return {
    name: ['uniform-orders', 'list', section ?? null, search],
    follows: FOLLOWS,
    async loadPage(cursor) {
      const after = cursor ? (JSON.parse(cursor) as Partial<Record<string, string>>) : {};
      const { data } = await getDataClient()
        .rpc('get_uniform_orders', { p_section: section, p_search: search, p_limit: PAGE_SIZE, ...after })
        .throwOnError();
      const last = data.at(-1);
      return {
        rows: data.map((row) => ({
          id: row.id,
          bubbleId: row.bubble_id,
          orderId: row.order_id ?? 0,
          status: row.status || 'Pending',
          orderTotal: orderAmountToCents(row.bubble_id, row.order_total),
          notRefunded: row.not_refunded ?? 0,
          notes: row.notes,
          customerName: row.customer_name,
          homeStateId: row.home_state_id,
          lineCount: row.line_count,
          handoff: {
            scheduledDate: row.scheduled_date,
            shiftEventName: row.shift_event_name,
            shiftVenueName: row.shift_venue_name,
            shiftTimeZone: row.shift_time_zone,
          },
        })),
        next:
          last && data.length === PAGE_SIZE
            ? JSON.stringify({
                p_id: last.id,
                p_created: last.created_date ?? undefined,
                p_scheduled: last.scheduled_date ?? undefined,
              })
            : null,
      };
    },
  };
}
