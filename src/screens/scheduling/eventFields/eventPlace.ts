import { getStateByNameOrAbbr, isStatesCacheReady } from '@/api/usStates';
import type { SearchPickerItem } from '@/components/editors/searchResult';

/** Where an event takes place, as far as it has been entered. */
export interface EventPlace {
  /** The venue's legacy id. Empty without a venue, and if only its name is known. */
  venueId: string;
  venueName: string;
  venueAddress?: string;
  /** The venue's time zone. */
  timeZone: string | null;
  /** The state's abbreviation. */
  state: string;
}

export const NO_PLACE: EventPlace = { venueId: '', venueName: '', timeZone: null, state: '' };

/** Sets the venue, and the state from its name, as in "NJ / Convention Hall", unless one is chosen already. */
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
