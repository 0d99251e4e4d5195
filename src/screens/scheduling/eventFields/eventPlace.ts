import { getStateByNameOrAbbr, isStatesCacheReady } from '@/api/usStates';
import type { SearchPickerItem } from '@/components/editors/searchResult';

/** Where an event takes place, as far as its form knows. */
export interface EventPlace {
  /** The venue's legacy id. Empty without one, also when a name is known. */
  venueId: string;
  venueName: string;
  venueAddress?: string;
  /** The venue's. */
  timeZone: string | null;
  /** Its abbreviation. */
  state: string;
}

export const NO_PLACE: EventPlace = { venueId: '', venueName: '', timeZone: null, state: '' };

/** Venues are named with their state, as in "NJ / Convention Hall": it counts as long as no other was chosen. */
export function withVenue(place: EventPlace, venue: SearchPickerItem): EventPlace {
  if (!venue.id) return place;
  const name = venue.name ?? '';
  return {
    venueId: venue.id,
    venueName: name,
    venueAddress: venue.subtitle,
    timeZone: venue.timeZone || null,
    state: place.state || stateInName(name),
  };
}

export function withState(place: EventPlace, state: SearchPickerItem): EventPlace {
  return state.id ? { ...place, state: state.id } : place;
}

function stateInName(venueName: string): string {
  const [first, ...others] = venueName.split(' / ');
  if (!first || others.length === 0 || !isStatesCacheReady()) return '';
  return getStateByNameOrAbbr(first)?.abbreviation ?? '';
}
