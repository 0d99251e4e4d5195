import type { LegacyUserId } from '@/lib/ids';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { toIso } from '../shifts/shift';

import { askLegacy, needsLegacyRoad } from './legacyRoad';
import { placesOfEvents } from './places';

/** Whether providers may hand their shifts to colleagues. */
export const SHIFT_TRADES_ENABLED: boolean = false;

/** A colleague's shift that somebody else may cover. */
export interface TradeBoardShift {
  /** The legacy id. */
  shiftId: string;
  eventId: string;
  eventName: string;
  facilityName: string;
  venueId?: string;
  venueName: string;
  venueState?: string;
  eventDivisions: string[];
  shiftType: string;
  startDate: string;
  endDate: string;
  requiredRoles: string[];
  originalProviderId: string;
  originalProviderName: string;
  originalProviderPhoto?: string;
  /** Why the colleague can't work the shift. */
  tradeNotes?: string;
  offeredAt: string;
  eventTimeZone: string | null;
  userHasRequested: boolean;
  userRequestId?: string;
}

const MAX_OFFERS = 50;

export async function fetchTradeBoard(): Promise<TradeBoardShift[]> {
  const { data } = await getDataClient().rpc('trade_board_for_user', { p_lim: MAX_OFFERS }).throwOnError();
  const placeOf = await placesOfEvents(data.map(({ event_id }) => event_id));
  return data.flatMap((row) => {
    const shiftId = row.shift_id?.trim();
    const startDate = toIso(row.start_date);
    const endDate = toIso(row.end_date);
    if (!shiftId || !startDate || !endDate) return [];
    return {
      shiftId,
      eventId: row.event_id ?? '',
      eventName: row.event_name ?? 'Unknown Event',
      facilityName: '',
      venueId: row.venue_id ?? undefined,
      venueName: row.venue_name ?? '',
      venueState: row.venue_state ?? undefined,
      eventDivisions: row.event_divisions ?? [],
      shiftType: row.shift_type ?? '',
      startDate,
      endDate,
      requiredRoles: row.required_roles ?? [],
      originalProviderId: row.original_provider_id ?? '',
      originalProviderName: row.original_provider_name ?? 'Unknown',
      tradeNotes: row.trade_notes ?? undefined,
      offeredAt: toIso(row.offered_at) ?? new Date().toISOString(),
      eventTimeZone: placeOf(row.event_id).timeZone,
      userHasRequested: false,
    };
  });
}

/** Offers the provider's shift to colleagues. It stays the provider's until somebody is approved to cover it. */
export async function offerShiftForTrade(
  userId: LegacyUserId,
  shiftId: string,
  reason?: string,
): Promise<void> {
  if (needsLegacyRoad()) {
    await askLegacy('shift-offer-trade', { shift_id: shiftId, user_id: userId, notes: reason ?? '' });
  } else {
    const now = new Date().toISOString();
    await updateOffer(shiftId, { trade_requested: true, trade_notes: reason ?? null, trade_offered_at: now });
  }
  changed('marketplace');
}

/** Takes the shift off the trade board, and cancels colleagues' requests to cover it. */
export async function withdrawTradeOffer(userId: LegacyUserId, shiftId: string): Promise<void> {
  if (needsLegacyRoad()) {
    await askLegacy('shift-withdraw-trade', { shift_id: shiftId, user_id: userId });
  } else {
    await Promise.all([
      updateOffer(shiftId, { trade_requested: false, trade_notes: null }),
      sendAgainIfLost(() =>
        getDataClient()
          .from('shift_trade_requests')
          .update({ status: 'cancelled', ...stamp() })
          .match({ shift: shiftId, status: 'pending' })
          .throwOnError(),
      ),
    ]);
  }
  changed('marketplace');
}

const stamp = () => ({ modified_date: new Date().toISOString(), sync_source: 'local' });

interface Offer {
  trade_requested: boolean;
  trade_notes: string | null;
  trade_offered_at?: string;
}

async function updateOffer(shiftId: string, offer: Offer): Promise<void> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient()
      .from('shifts')
      .update({ ...offer, ...stamp() })
      .eq('bubble_id', shiftId)
      .select('id')
      .throwOnError(),
  );
  if (data.length === 0) throw new Error('This shift is no longer yours.');
}
