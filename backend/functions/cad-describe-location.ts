import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

interface NamedPlace {
  name: string;
  /** How far north of the place the position lies, in meters. */
  north: number;
  east: number;
}

/** A place that is farther away says nothing about where somebody stands. */
const FARTHEST_METRES = 1000;
const AT_IT_METRES = 15;
const FEET_IN_A_METRE = 3.28084;
const DIRECTIONS = ['north', 'northeast', 'east', 'southeast', 'south', 'southwest', 'west', 'northwest'];

/**
 * Says where a position lies on an event's map, such as "130 ft north of Post 1". The description is null without a place
 * nearby.
 */
export default async function describeLocation(call: FunctionCall) {
  await activeColleague(call);
  const { event_id: eventId, lat, lng } = call.body;
  if (typeof eventId !== 'string' || typeof lat !== 'number' || typeof lng !== 'number') {
    throw new FunctionFailure(400, 'event_id, lat and lng are required');
  }
  const { rows } = await call.asCaller((sql) =>
    sql.query<NamedPlace>(
      `select trim(name) as name, ($2 - lat) * 111320 as north, ($3 - lng) * 111320 * cos(radians(lat)) as east
       from incident_locations
       where event = $1 and trim(name) <> '' and lat is not null and lng is not null`,
      [eventId, lat, lng],
    ),
  );
  const [nearest] = rows
    .map((place) => ({ ...place, metres: Math.hypot(place.north, place.east) }))
    .sort((a, b) => a.metres - b.metres);
  if (!nearest || nearest.metres > FARTHEST_METRES) return { description: null };
  return {
    description: describe(nearest, nearest.metres),
    source: 'nearest_place',
    confidence: Math.round((1 - nearest.metres / FARTHEST_METRES) * 100) / 100,
  };
}

function describe({ name, north, east }: NamedPlace, metres: number): string {
  if (metres < AT_IT_METRES) return `At ${name}`;
  const eighths = Math.round((Math.atan2(east, north) * 4) / Math.PI);
  return `${Math.round((metres * FEET_IN_A_METRE) / 10) * 10} ft ${DIRECTIONS[(eighths + 8) % 8]} of ${name}`;
}
