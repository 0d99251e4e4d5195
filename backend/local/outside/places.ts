import type { Transactions } from '../../server/functionBackend';
import type { PlaceSearch } from '../../server/outside/outside';

interface Place {
  kind: 'address' | 'poi' | 'place';
  id: string;
  name: string;
  street: string | null;
  town: string;
  state: string;
  state_name: string;
  zip: string | null;
  lat: number | null;
  lng: number | null;
}

const KINDS = ['address', 'poi', 'place'];
const DEGREES_FOR_A_HOUSE = 0.00001;

const PLACES = `
  with places as (
    select 'address' as kind, 'address.' || name || town as id, name, name as street, town, state, zip, lat, lng
    from platform.streets
    union all
    select 'poi', 'poi.' || v.bubble_id, regexp_replace(v.name, '^[A-Z]{2} / ', ''), v.street_address, v.city, v.state,
      v.zip_code, (pin ->> 'lat')::float, (pin ->> 'lng')::float
    from public.venues v, lateral (
      select case when v.full_address like '{%' then v.full_address::json end as pin
    ) whole
    union all
    select 'place', 'place.' || town || state, town, null, town, state, null, avg(lat), avg(lng)
    from platform.streets group by town, state
  )
  select kind, id, places.name, street, town, s.abbreviation as state, s.name as state_name, zip, lat, lng
  from places join public.us_states s on places.state in (s.abbreviation, s.bubble_id)
  where kind = any ($2) and not exists (
    select from unnest($1::text[]) word
    where strpos(lower(concat_ws(' ', places.name, street, town, s.abbreviation, s.name, zip)), word) = 0
  )
  order by kind, places.name, id limit $3`;

/** Finds addresses, venues and towns by the words of a search. */
export async function findPlaces(
  database: Transactions,
  { text, kinds = KINDS, countries = ['us'], most }: PlaceSearch,
) {
  const [, house, street] = /^\s*(\d+\s)?(.*)$/s.exec(text)!;
  const words = street!
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean);
  if (words.length === 0 || !countries.includes('us')) return [];
  const { rows } = await database.asOwner((sql) => sql.query<Place>(PLACES, [words, kinds, most]));
  return rows.map((place) => toFeature(place, house?.trim()));
}

function toFeature(place: Place, house: string | undefined) {
  const { kind, id, name, street, town, state, state_name, zip, lat, lng } = place;
  const address = kind === 'address' ? house : undefined;
  const line = [address, name].filter(Boolean).join(' ');
  const region = [state_name, zip].filter(Boolean).join(' ');
  return {
    id,
    place_type: [kind],
    text: name,
    address,
    properties: kind === 'poi' ? { address: street ?? undefined } : {},
    place_name: [line, kind === 'poi' && street, kind !== 'place' && town, region, 'United States']
      .filter(Boolean)
      .join(', '),
    center:
      lat === null || lng === null ? undefined : [lng + Number(address ?? 0) * DEGREES_FOR_A_HOUSE, lat],
    context: [
      ...(kind === 'place' ? [] : [{ id: `place.${town}`, text: town }]),
      ...(zip ? [{ id: `postcode.${zip}`, text: zip }] : []),
      { id: `region.${state}`, text: state_name, short_code: `US-${state}` },
      { id: 'country.us', text: 'United States', short_code: 'us' },
    ],
  };
}
