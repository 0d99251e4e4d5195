import type { Coordinates } from '@/lib/places/coordinates';

/** What a map shows: its middle, and how many degrees it spans. */
export interface MapView {
  center: Coordinates;
  latSpan: number;
  lngSpan: number;
}

const MIN_SPAN = 0.005;
const CLOSE_SPAN = 0.0025;

/** The part of the map that shows both places, with room around them. */
export function viewOfBoth(checkIn: Coordinates, checkOut: Coordinates | null): MapView {
  const other = checkOut ?? checkIn;
  const spanOf = (a: number, b: number) => Math.max(MIN_SPAN, Math.abs(a - b) * 3);
  return {
    center: { lat: (checkIn.lat + other.lat) / 2, lng: (checkIn.lng + other.lng) / 2 },
    latSpan: spanOf(checkIn.lat, other.lat),
    lngSpan: spanOf(checkIn.lng, other.lng),
  };
}

export function closeViewOf(center: Coordinates): MapView {
  return { center, latSpan: CLOSE_SPAN, lngSpan: CLOSE_SPAN };
}
