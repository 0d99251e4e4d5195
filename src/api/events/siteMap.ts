/*
 * Tells whether an event has a map worth showing by counting its places and its areas at the same
 * time; one of either is enough.
 */
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** Whether somebody has put places on the event's map. */
export const hasSiteMap = (eventId: string): Read<boolean> => ({
  name: ['events', eventId, 'has site map'],
  load: async () =>
    (await Promise.all([countPlaces(eventId), countAreas(eventId)])).some((count) => count > 0),
  // The map itself is kept on the phone, too.
  isKept: true,
});

async function countPlaces(eventId: string): Promise<number> {
  // Asks for the count without any rows. Places without coordinates can't be drawn, so they don't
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

/**
 * Fences are left out, so they alone don't give an event a map.
 */
async function countAreas(eventId: string): Promise<number> {
  const { count } = await getDataClient()
    .from('cad_reference_locations')
    .select('id', { count: 'exact', head: true })
    .eq('event_id', eventId)
    .neq('location_subtype', 'fence')
    .throwOnError();
  return count ?? 0;
}
