/*
 * Sorts the places of an event into categories, picks their marker colours and builds the list
 * from which one is chosen. Categories and colours both derive from a place's type and subtype,
 * but through separate tables. The list mixes the places passed in with the ids of recent choices,
 * which are stored on the phone for each event and read back through the same checks on every
 * push.
 */
import { countOf } from '@/lib/text/countOf';
import { readStoredJson, storeJson } from '@/services/storedJson';
import { colors } from '@/theme/tokens';

import type { EventLocation } from '../dispatch/eventLocations';

type Kind = Pick<EventLocation, 'location_type' | 'location_subtype'>;

/**
 * The order of these keys is also the order of the chips and of the sections in the list.
 */
const CATEGORIES = {
  medical: 'Medical',
  response: 'Response',
  staging: 'Staging',
  course: 'Course',
  other: 'Other',
};
export type PlaceCategory = keyof typeof CATEGORIES;
export const CATEGORY_SECTION_LABEL: Readonly<Record<PlaceCategory, string>> = CATEGORIES;

const PLACE_CATEGORIES = Object.keys(CATEGORIES) as PlaceCategory[];
export const CATEGORY_CHIPS = [
  { id: 'all' as const, label: 'All' },
  ...PLACE_CATEGORIES.map((id) => ({ id, label: CATEGORIES[id] })),
];
export type CategoryChip = (typeof CATEGORY_CHIPS)[number]['id'];

const IN_TENTS = ['medical_tent', 'hydration', 'bag_check'];
const ON_COURSE = ['mile_marker', 'start_finish'];

export function categoryFor({ location_type: type, location_subtype: subtype }: Kind): PlaceCategory {
  // The subtype counts before the other types, so a "poi" with the subtype "bag_check" is medical.
  // A missing subtype becomes an empty string, which is in neither list.
  if (type === 'medical_facility' || IN_TENTS.includes(subtype ?? '')) return 'medical';
  if (type === 'response' || type === 'staging') return type;
  return ON_COURSE.includes(subtype ?? '') ? 'course' : 'other';
}

const SUBTYPE_COLORS: Partial<Record<string, `#${string}`>> = {
  hydration: colors.hvBlue,
  bag_check: '#F5A623',
  medical_tent: colors.hvRed,
  mile_marker: colors.hvRed,
  start_finish: colors.hvBlue,
};
const TYPE_COLORS: Partial<Record<string, `#${string}`>> = {
  staging: colors.alert,
  medical_facility: colors.hvRed,
};

export function getMarkerColor({ location_type: type, location_subtype: subtype }: Kind): `#${string}` {
  // A known subtype wins over the type: a medical facility for hydration is blue, though its type
  // alone would make it red.
  return SUBTYPE_COLORS[subtype ?? ''] ?? TYPE_COLORS[type ?? ''] ?? colors.success;
}

/** Says in a few words where on the event's grounds a place is. Empty where nobody has said. */
export function whereabouts({ zone_grid, description }: Pick<EventLocation, 'zone_grid' | 'description'>) {
  return [zone_grid, description].filter(Boolean).join(' · ');
}

export interface ListedPlace {
  /** Unique in the list, where a recently chosen place stands twice. */
  key: string;
  heading: string;
  place: EventLocation;
}

/** What the list of places shows for what was typed and the chosen category. */
export function listPlaces(
  places: readonly EventLocation[],
  recents: readonly string[],
  { text, chip }: { text: string; chip: CategoryChip },
): ListedPlace[] {
  const query = text.trim().toLowerCase();
  const chosen = places.filter((place) => chip === 'all' || categoryFor(place) === chip);
  if (query) {
    const found = chosen.filter(({ name, zone_grid, description }) =>
      [name, zone_grid, description].some((words) => words?.toLowerCase().includes(query)),
    );
    const heading = countOf(found.length, 'result');
    return found.map((place) => ({ key: place.id, heading, place }));
  }
  // Recents appear under "all" alone, and a search has already returned above without them.
  const lately = chip === 'all' ? recents : [];
  return [
    ...lately.flatMap((id) => {
      // Ids whose place is no longer among those passed in are skipped. The key's prefix keeps it
      // apart from the same place in its category section.
      const place = places.find((other) => other.id === id);
      return place ? [{ key: `recent ${id}`, heading: 'Recents', place }] : [];
    }),
    ...PLACE_CATEGORIES.flatMap((category) =>
      chosen
        .filter((place) => categoryFor(place) === category)
        .map((place) => ({ key: place.id, heading: CATEGORIES[category], place })),
    ),
  ];
}

const MAX_RECENTS = 8;
const recentsKey = (eventId: string) => `sentrova_site_map_recents_${eventId}`;

/** The places that were last chosen on this phone, the latest first. */
export async function getRecents(eventId: string): Promise<string[]> {
  const stored = await readStoredJson<unknown>(recentsKey(eventId));
  // Whatever was stored may have another shape, so anything but a list counts as empty and entries
  // that aren't strings are dropped.
  if (!Array.isArray(stored)) return [];
  return stored.filter((id): id is string => typeof id === 'string').slice(0, MAX_RECENTS);
}

export async function pushRecent(eventId: string, placeId: string): Promise<void> {
  if (!placeId) return;
  // Taking the id out first moves a repeated choice to the front instead of storing it twice.
  const others = (await getRecents(eventId)).filter((id) => id !== placeId);
  await storeJson(recentsKey(eventId), [placeId, ...others].slice(0, MAX_RECENTS));
}
