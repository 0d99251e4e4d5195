import { getDataClient } from '@/services/supabaseData';

/** Where a unit is to wait. */
export interface PostLocation {
  lat: number;
  lng: number;
  name: string;
}

/**
 * Finds a post on the event's map. A point with the post's name counts first, above all one for units. Of an area, this
 * gives the middle.
 */
export async function fetchPostLocation(postName: string, eventId: string): Promise<PostLocation | null> {
  const client = getDataClient();
  const { data: points } = await client
    .from('incident_locations')
    .select('name, lat, lng, location_type')
    .eq('event', eventId)
    .eq('name', postName)
    .not('lat', 'is', null)
    .not('lng', 'is', null)
    .throwOnError();
  const point = points.find(({ location_type }) => location_type === 'staging') ?? points[0];
  if (point) return { lat: point.lat!, lng: point.lng!, name: point.name ?? postName };

  const { data: areas } = await client
    .from('cad_reference_locations')
    .select('name, coordinates, geometry_type')
    .eq('event_id', eventId)
    .eq('name', postName)
    .limit(1)
    .throwOnError();
  const area = areas[0];
  const middle = area && middleOf(area.coordinates as [number, number][], area.geometry_type);
  return middle ? { ...middle, name: area.name ?? postName } : null;
}

function middleOf(positions: [number, number][], geometry: string | null) {
  if (!Array.isArray(positions) || positions.length === 0) return null;
  if (geometry === 'Point') return { lat: positions[0]![1], lng: positions[0]![0] };
  if (positions.length < 2) return null;
  const mean = (axis: 0 | 1) =>
    positions.reduce((sum, position) => sum + (position[axis] || 0), 0) / positions.length;
  return { lat: mean(1), lng: mean(0) };
}
