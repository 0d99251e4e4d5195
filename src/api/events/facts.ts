import type { QueryData } from '@supabase/supabase-js';

import { isAuthUuid } from '@/lib/ids';
import type { Coordinates } from '@/lib/places/coordinates';
import { resolveVenueLocation } from '@/lib/places/venueAddress';
import { inBatches, type MaybeId } from '@/services/data/inBatches';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** What everybody may need to know of an event. */
export interface EventFacts {
  /** The key by which shifts, charts and units name it. */
  eventId: string;
  /** The id of its row, by which chats name the event. */
  hostedId: string;
  eventName: string | null;
  startDate: string | null;
  endDate: string | null;
  /** The time zone in which the event's days and hours are shown: the venue's, or else its own. */
  timeZone: string | null;
  status: string | null;
  state: string | null;
  venueId: string | null;
  venueName: string | null;
  venueState: string | null;
  venueAddress: string | null;
  /** Where the venue lies on the map. Null if nobody has put the pin there, which may then stand at zero. */
  venuePin: Coordinates | null;
  /** Whether the event uses the dispatch board. */
  usesCad: boolean;
  usesQrBands: boolean;
  /** Whether the event's charts are being reviewed. */
  isLocked: boolean;
  /** Whether a draft shift goes to its provider as soon as it has one. */
  autoPublishOnAssign: boolean;
}

interface InZone {
  time_zone: string | null;
}

/** An event's time zone, as `event_zone` in the database decides it. An empty zone counts as none. */
export function zoneOfEvent(event: InZone | null | undefined, venue: InZone | null | undefined) {
  return venue?.time_zone || event?.time_zone || null;
}

export const selectEvents = () =>
  getDataClient()
    .from('events')
    .select(
      `id, bubble_id, event_name, start_date, end_date, time_zone, status, state, venue, use_cad, use_qr_bands, qa_locked,
      auto_publish_on_assign,
      venues!events_venue_fkey (name, state, time_zone, full_address, address, street_address)`,
    );

export function toFacts(row: QueryData<ReturnType<typeof selectEvents>>[number]): EventFacts {
  const venue = row.venues;
  const { address, latitude, longitude } = resolveVenueLocation(venue);
  return {
    eventId: row.bubble_id,
    hostedId: row.id,
    eventName: row.event_name?.trim() || null,
    startDate: row.start_date,
    endDate: row.end_date,
    timeZone: zoneOfEvent(row, venue),
    status: row.status,
    state: row.state,
    venueId: row.venue,
    venueName: venue?.name || null,
    venueState: venue?.state ?? null,
    venueAddress: address || venue?.address || null,
    venuePin: latitude && longitude ? { lat: latitude, lng: longitude } : null,
    usesCad: row.use_cad ?? false,
    usesQrBands: row.use_qr_bands ?? false,
    isLocked: row.qa_locked ?? false,
    autoPublishOnAssign: row.auto_publish_on_assign ?? false,
  };
}

/** The facts of these events, by id. Each event can be asked for by either of its two ids. */
export async function eventFacts(ids: readonly MaybeId[]): Promise<ReadonlyMap<MaybeId, EventFacts>> {
  const find = (column: 'id' | 'bubble_id', some: readonly MaybeId[]) =>
    inBatches(some, (batch) => selectEvents().in(column, batch).throwOnError());
  const isHosted = (id: MaybeId) => Boolean(id) && isAuthUuid(id!);
  const found = await Promise.all([
    find('id', ids.filter(isHosted)),
    find(
      'bubble_id',
      ids.filter((id) => !isHosted(id)),
    ),
  ]);
  const facts = found.flat().map(toFacts);
  return new Map(
    facts.flatMap((event) => [[event.eventId, event] as const, [event.hostedId, event] as const]),
  );
}

/** Null when there is no such event. */
export const eventOf = (eventId: string): Read<EventFacts | null> => ({
  name: ['events', eventId, 'facts'],
  load: async () => (await eventFacts([eventId])).get(eventId) ?? null,
  isKept: true,
});
