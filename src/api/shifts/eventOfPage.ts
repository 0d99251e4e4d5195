/*
 * Builds reads for the page of an event, each a name with a load function that does the querying.
 * The venue takes a second step, since its id comes from the venueId of the loaded event. Columns
 * are renamed to the fields of the interfaces here, and gaps are filled, so callers don't see raw
 * rows. A missing event or venue gives null, while a failed query throws.
 */
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** What the page of an event, or of a shift there, needs to know of it. */
export interface EventOfPage {
  /** The hosted id. */
  id: string;
  eventName: string | null;
  /**
   * Empty when the event has no start. Date.parse then gives NaN, with which each comparison is
   * false.
   */
  startDate: string;
  endDate: string;
  timeZone: string | null;
  venueId: string | null;
  /** The event runs the dispatch board. */
  usesCad: boolean;
}

export interface VenueOfEvent {
  /**
   * Left out rather than null or empty when the venue has no name.
   */
  name?: string;
  timeZone: string | null;
  address?: string;
}

/** Events are named by their legacy id. Null when there is none. */
export const eventOfPage = (eventId: string): Read<EventOfPage | null> => ({
  name: ['events', eventId, 'page'],
  load: () => getEvent(eventId),
});

export const venueOfEvent = (venueId: string): Read<VenueOfEvent | null> => ({
  name: ['venues', venueId, 'event page'],
  load: () => getVenue(venueId),
});

/** Whether somebody has put places on the event's map. */
export const hasSiteMap = (eventId: string): Read<boolean> => ({
  name: ['events', eventId, 'has site map'],
  // Both counts run at once, and one hit in either is enough: 0 places and 2 areas give true. If
  // one query fails, the whole read fails instead of answering false.
  load: async () =>
    (await Promise.all([countPlaces(eventId), countAreas(eventId)])).some((count) => count > 0),
});

async function getEvent(eventId: string): Promise<EventOfPage | null> {
  const { data } = await getDataClient()
    .from('events')
    .select('id, event_name, start_date, end_date, time_zone, use_cad, venue')
    .eq('bubble_id', eventId)
    .maybeSingle()
    .throwOnError();
  return (
    data && {
      id: data.id,
      eventName: data.event_name,
      startDate: data.start_date ?? '',
      endDate: data.end_date ?? '',
      timeZone: data.time_zone,
      venueId: data.venue,
      usesCad: data.use_cad ?? false,
    }
  );
}

async function getVenue(venueId: string): Promise<VenueOfEvent | null> {
  const { data } = await getDataClient()
    .from('venues')
    .select('name, time_zone, full_address, address, street_address')
    .eq('bubble_id', venueId)
    .maybeSingle()
    .throwOnError();
  // Uses || instead of ??, so that an empty full_address also gives way to address, and that to
  // street_address.
  return (
    data && {
      name: data.name || undefined,
      timeZone: data.time_zone,
      address: data.full_address || data.address || data.street_address || undefined,
    }
  );
}

async function countPlaces(eventId: string): Promise<number> {
  // With head set, only the count comes back and no rows. Places lacking either coordinate don't
  // count.
  const { count } = await getDataClient()
    .from('incident_locations')
    .select('id', { count: 'exact', head: true })
    .eq('event', eventId)
    .neq('location_type', 'reference')
    .not('lat', 'is', null)
    .not('lng', 'is', null)
    .throwOnError();
  return count ?? 0;
}

async function countAreas(eventId: string): Promise<number> {
  const { count } = await getDataClient()
    .from('cad_reference_locations')
    .select('id', { count: 'exact', head: true })
    .eq('event_id', eventId)
    .neq('location_subtype', 'fence')
    .throwOnError();
  return count ?? 0;
}
