import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '@/lib/text/errorText';
import { allRows } from '@/services/data/allRows';
import { loadNow, type Read } from '@/services/data/reads';
import { readStoredJson, storeJson } from '@/services/storedJson';
import { getDataClient } from '@/services/supabaseData';

/** A named point on an event's map. */
export interface EventLocation {
  id: string;
  name: string;
  lat: number | null;
  lng: number | null;
  location_type: string | null;
  location_subtype: string | null;
  zone_grid: string | null;
  description: string | null;
  fill_color: string | null;
  stroke_color: string | null;
}

/** An area, line or point that is drawn on an event's map. */
export interface EventZone {
  id: string;
  name: string | null;
  location_subtype: string | null;
  /** Pairs of longitude and latitude. */
  coordinates: [number, number][];
  fill_color: string | null;
  fill_opacity: number | null;
  stroke_color: string | null;
  stroke_width: number | null;
  stroke_dash: string | null;
  geometry_type: string;
}

export interface EventMap {
  locations: EventLocation[];
  zones: EventZone[];
}

const LOCATIONS_KEY = 'sentrova_event_locations_';
const ZONES_KEY = 'sentrova_event_zones_';
const SHIFT_KEY = 'sentrova_event_shift_';

/** An event's map. The phone keeps what was loaded last, for use without a network. */
export const eventMap = (eventId: string): Read<EventMap> => ({
  name: ['event-map', eventId],
  async load() {
    const map = await fetchEventMap(eventId);
    void cacheEventLocations(eventId, map.locations, map.zones);
    return map;
  },
  follows: [
    { table: 'incident_locations', filter: `event=eq.${eventId}` },
    { table: 'cad_reference_locations', filter: `event_id=eq.${eventId}` },
  ],
});

/** Loads the map as it is now and keeps it on the phone. Fails if it couldn't be kept. */
export async function keepEventMap(eventId: string): Promise<void> {
  const { locations, zones } = await loadNow(eventMap(eventId));
  await cacheEventLocations(eventId, locations, zones);
  const kept = await loadCachedLocations(eventId);
  if (JSON.stringify(kept) !== JSON.stringify({ locations, zones })) {
    throw new Error("Your phone's storage is full. Free up some space and try again.");
  }
}

/** Loads the whole map or fails: half a map would replace a whole one on the phone. */
async function fetchEventMap(eventId: string): Promise<EventMap> {
  const client = getDataClient();
  const [locations, zones] = await Promise.all([
    allRows((from, to) =>
      client
        .from('incident_locations')
        .select(
          'id, name, lat, lng, location_type, location_subtype, zone_grid, description, fill_color, stroke_color',
        )
        .eq('event', eventId)
        .neq('location_type', 'reference')
        .not('lat', 'is', null)
        .not('lng', 'is', null)
        .order('name')
        .order('id')
        .range(from, to)
        .throwOnError(),
    ),
    allRows((from, to) =>
      client
        .from('cad_reference_locations')
        .select(
          `id, name, coordinates, fill_color, fill_opacity, stroke_color, stroke_width, stroke_dash, geometry_type,
        location_subtype`,
        )
        .eq('event_id', eventId)
        .order('id')
        .range(from, to)
        .throwOnError(),
    ),
  ]);
  return {
    locations: locations.flatMap((row) => {
      const name = row.name?.trim();
      return name ? { ...row, name, lat: Number(row.lat), lng: Number(row.lng) } : [];
    }),
    zones: zones.flatMap((row) => {
      const coordinates = Array.isArray(row.coordinates) ? (row.coordinates as [number, number][]) : [];
      return coordinates.length > 0
        ? { ...row, coordinates, geometry_type: row.geometry_type ?? 'Polygon' }
        : [];
    }),
  };
}

export async function cacheEventLocations(
  eventId: string,
  locations: EventLocation[],
  zones: EventZone[],
): Promise<void> {
  const failure = '[LocationCache] Failed to cache locations';
  await Promise.all([
    storeJson(LOCATIONS_KEY + eventId, locations, failure),
    storeJson(ZONES_KEY + eventId, zones, failure),
  ]);
}

export async function loadCachedLocations(eventId: string): Promise<EventMap | null> {
  const failure = '[LocationCache] Failed to load cached locations';
  const [locations, zones] = await Promise.all([
    readStoredJson<EventLocation[]>(LOCATIONS_KEY + eventId, failure),
    readStoredJson<EventZone[]>(ZONES_KEY + eventId, failure),
  ]);
  return locations && { locations, zones: zones ?? [] };
}

export async function clearCachedLocations(eventId: string): Promise<void> {
  await AsyncStorage.multiRemove([LOCATIONS_KEY + eventId, ZONES_KEY + eventId]).catch((error) =>
    console.warn('[LocationCache] Failed to clear cache:', messageOf(error)),
  );
}

export const cacheEventShift = (eventId: string, shift: object): Promise<void> =>
  storeJson(SHIFT_KEY + eventId, shift, '[LocationCache] Failed to cache shift');

export const loadCachedEventShift = <Shift>(eventId: string): Promise<Shift | null> =>
  readStoredJson<Shift>(SHIFT_KEY + eventId, '[LocationCache] Failed to load cached shift');
