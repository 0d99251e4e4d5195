import type { Coordinates } from '@/lib/places/coordinates';

/** What a drawn map shows: its middle, and how many points a degree of latitude takes. */
export interface DrawnView {
  center: Coordinates;
  scale: number;
}

export interface Size {
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

interface Margins {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/**
 * Keeps the places clear of the bar at the top and of the selected place's card at the bottom. In a low window, as on a phone
 * that is held sideways, the places need the card's room.
 */
export const siteMargins = (windowHeight: number): Margins => ({
  top: 180,
  right: 40,
  bottom: Math.min(220, Math.max(40, windowHeight - 420)),
  left: 40,
});
/** How closely the map shows a selected place, in degrees. */
export const CLOSE_SPAN = 0.003;

/** The fewest and the most degrees of latitude that the drawing can show. */
const NEAREST = 0.0003;
const FARTHEST = 2;

/**
 * The length of a degree of longitude, as a part of a degree of latitude. Event grounds are so small that it is the same all
 * over them.
 */
const narrowing = (lat: number) => Math.max(0.01, Math.cos((lat * Math.PI) / 180));

/** Where a place lies in the drawing, counted from its middle. */
export function pointAt({ center, scale }: DrawnView, { lat, lng }: Coordinates): Point {
  return { x: (lng - center.lng) * scale * narrowing(center.lat), y: (center.lat - lat) * scale };
}

export function placeAt({ center, scale }: DrawnView, { x, y }: Point): Coordinates {
  return { lat: center.lat - y / scale, lng: center.lng + x / (scale * narrowing(center.lat)) };
}

export const withinReach = (scale: number, { height }: Size) =>
  Math.min(Math.max(scale, height / FARTHEST), height / NEAREST);

/** The view that shows all places, clear of what lies over the drawing's edges. */
export function viewOfAll(places: readonly Coordinates[], size: Size, margins: Margins): DrawnView {
  const lats = places.map(({ lat }) => lat);
  const lngs = places.map(({ lng }) => lng);
  const [south, north, west, east] = [min(lats), max(lats), min(lngs), max(lngs)];
  const middle = { lat: (south + north) / 2, lng: (west + east) / 2 };
  const room = {
    width: Math.max(1, size.width - margins.left - margins.right),
    height: Math.max(1, size.height - margins.top - margins.bottom),
  };
  const across = (east - west) * narrowing(middle.lat);
  const scale = withinReach(Math.min(room.height / (north - south), room.width / across), size);
  const middleOfRoom = { x: (margins.left - margins.right) / 2, y: (margins.top - margins.bottom) / 2 };
  const center = placeAt({ center: middle, scale }, { x: -middleOfRoom.x, y: -middleOfRoom.y });
  return { center, scale };
}

const min = (numbers: number[]) => numbers.reduce((a, b) => Math.min(a, b));
const max = (numbers: number[]) => numbers.reduce((a, b) => Math.max(a, b));
