import { resolveStateDisplay } from '@/api/usStates';
import { hasDataToken, invokeEdgeFunction } from '@/services/supabaseData';

/** A place that the search for addresses has found. */
export interface LocationSuggestion {
  id: string;
  /** The house and its street, or the place's name. */
  primary: string;
  secondary: string;
  /** The whole address in one line. */
  placeName: string;
  streetAddress: string;
  city: string;
  stateAbbreviation: string;
  stateName: string;
  zipCode: string;
  country: string;
  /** Both are 0 where the position isn't known. */
  longitude: number;
  latitude: number;
}

interface SearchOptions {
  limit?: number;
  /** Kinds of places, with commas between them. */
  types?: string;
  /** The text may end in the middle of a word. */
  autocomplete?: boolean;
  /** Codes of countries, with commas between them. */
  country?: string;
}

interface Feature {
  id: string;
  place_type?: string[];
  text?: string;
  /** The house's number. */
  address?: string;
  properties?: { address?: string };
  context?: { id: string; text?: string; short_code?: string }[];
  center?: [longitude: number, latitude: number];
  place_name?: string;
}

export async function geocodeSearch(
  text: string,
  { limit = 7, types = 'address,poi,place', autocomplete = true, country }: SearchOptions = {},
): Promise<LocationSuggestion[]> {
  const query = text.trim();
  if (!query) return [];
  if (!hasDataToken()) throw new Error('Geocoding requires a signed-in Supabase session.');
  const { data, error } = await invokeEdgeFunction<{ features?: Feature[] }>('mapbox-geocode', {
    body: { query, limit, types, autocomplete, country },
  });
  if (error) throw error;
  return (data?.features ?? []).map(featureToSuggestion);
}

export function featureToSuggestion(feature: Feature): LocationSuggestion {
  const { place_type: kinds = [], context = [], text = '', center } = feature;
  const part = (kind: string) => context.find(({ id }) => id.startsWith(`${kind}.`));
  const isAddress = kinds.includes('address');
  const primary = isAddress ? joined(' ', feature.address, text) : text;
  const city = part('place')?.text ?? '';
  const stateAbbreviation = part('region')?.short_code?.replace(/^[A-Z]{2}-/, '') ?? '';
  const stateName = part('region')?.text ?? '';
  const zipCode = part('postcode')?.text ?? '';
  const country = part('country')?.short_code ?? '';
  return {
    id: feature.id,
    primary,
    secondary: joined(', ', city, stateAbbreviation || stateName, zipCode, country),
    placeName: feature.place_name ?? '',
    streetAddress: isAddress ? primary : kinds.includes('poi') ? (feature.properties?.address ?? '') : '',
    city,
    stateAbbreviation,
    stateName,
    zipCode,
    country,
    longitude: center?.[0] ?? 0,
    latitude: center?.[1] ?? 0,
  };
}

/**
 * Whether a place lies in the town of this address. For an address that it doesn't know, the map service gives the most
 * similar one.
 */
export function isInTown(
  place: Pick<LocationSuggestion, 'city' | 'stateAbbreviation' | 'zipCode'>,
  address: { city: string; state: string; zipCode: string },
): boolean {
  const zip = address.zipCode.trim().slice(0, 5);
  if (zip) return place.zipCode === zip;
  const townOf = (city: string, state: string) =>
    `${city.trim()}, ${resolveStateDisplay(state)}`.toLowerCase();
  return townOf(place.city, place.stateAbbreviation) === townOf(address.city, address.state);
}

const joined = (separator: string, ...parts: (string | undefined)[]) => parts.filter(Boolean).join(separator);
