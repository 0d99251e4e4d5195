import type { LegacyUserId } from '@/lib/ids';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { tellOfOrders } from './order';

/** A shift at which somebody could be given their uniforms. */
export interface RecipientShift {
  shiftId: string;
  start: string | null;
  end: string | null;
  eventName: string | null;
  venueName: string | null;
  timeZone: string | null;
}

/** The recipient's coming shifts, the next one first. */
export const recipientShifts = (recipient: LegacyUserId): Read<RecipientShift[]> => ({
  name: ['recipient-shifts', recipient],
  async load() {
    const { data } = await getDataClient()
      .rpc('get_recipient_shifts', { p_recipient: recipient })
      .throwOnError();
    return data.map((row) => ({
      shiftId: row.shift_id,
      start: row.shift_start,
      end: row.shift_end,
      eventName: row.event_name,
      venueName: row.venue_name,
      timeZone: row.time_zone,
    }));
  },
});

export interface NewShipment {
  /** The order's legacy id. */
  order: string;
  items: string[];
  method: string;
  tracking: string;
  /** In dollars. */
  cost: number;
  /** For a hand-off at a shift. */
  shiftId?: string;
}

/** Sends lines of an order, or plans to hand them over. Sent again with the same id, they go out once. */
export async function shipItems(shipment: NewShipment, id: string): Promise<void> {
  await getDataClient()
    .rpc('ship_uniform_items', {
      p_id: id,
      p_order: shipment.order,
      p_items: shipment.items,
      p_method: shipment.method,
      p_tracking: shipment.tracking,
      p_cost: shipment.cost,
      p_shift_id: shipment.shiftId,
    })
    .throwOnError();
  tellOfOrders();
}

interface Delivery {
  shipmentId: string;
  method: 'scan' | 'manual';
  /** The person whose card was scanned. */
  recipient?: LegacyUserId;
}

/** Marks a hand-off as done. */
export async function confirmDelivery({ shipmentId, method, recipient }: Delivery): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('confirm_uniform_handoff', {
        p_shipment_id: shipmentId,
        p_method: method,
        p_recipient: recipient,
      })
      .throwOnError(),
  );
  tellOfOrders();
}
