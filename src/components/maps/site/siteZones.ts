import type { EventZone } from '@/api/dispatch/eventLocations';
import type { Coordinates } from '@/lib/places/coordinates';
import { tint } from '@/theme/tint';

const PLAIN = '#6464FF';
const PLAIN_OPACITY = 0.2;

/** How an area, a line or a point of an event's map is drawn. */
export interface ZoneShape {
  id: string;
  kind: 'area' | 'line' | 'dot';
  points: Coordinates[];
  stroke: string;
  strokeWidth: number;
  dashes?: [dash: number, gap: number];
  /** The color inside an area. */
  fill: string;
}

/** The shapes in the order of drawing: the largest areas lie below, lines over them and points on top. */
export function shapesOf(zones: readonly EventZone[]): ZoneShape[] {
  const shapes = zones.flatMap(toShape);
  const size = new Map(shapes.map((shape) => [shape, shape.kind === 'area' ? areaOf(shape.points) : 0]));
  const order = { area: 0, line: 1, dot: 2 };
  return shapes.sort((a, b) => order[a.kind] - order[b.kind] || size.get(b)! - size.get(a)!);
}

function toShape(zone: EventZone): ZoneShape[] {
  const points = zone.coordinates.map(([lng, lat]) => ({ lat: lat ?? 0, lng: lng ?? 0 }));
  const kind = kindOf(zone.geometry_type, points.length);
  if (!kind) return [];
  const stroke = zone.stroke_color || PLAIN;
  const strokeWidth = zone.stroke_width ?? 2;
  const opacity = Math.round((zone.fill_opacity ?? PLAIN_OPACITY) * 255);
  return [
    {
      id: zone.id,
      kind,
      points,
      stroke,
      strokeWidth,
      dashes: dashesOf(zone.stroke_dash, strokeWidth),
      fill: tint(zone.fill_color || PLAIN, opacity.toString(16).padStart(2, '0')),
    },
  ];
}

function kindOf(geometry: string, count: number): ZoneShape['kind'] | null {
  if (geometry === 'Point') return 'dot';
  if (geometry === 'Polygon' && count >= 3) return 'area';
  return count >= 2 ? 'line' : null;
}

function dashesOf(pattern: string | null, strokeWidth: number): ZoneShape['dashes'] {
  const width = strokeWidth > 0 ? strokeWidth : 2;
  if (pattern === 'dashed') return [3 * width, 2 * width];
  return pattern === 'dotted' ? [width, 2 * width] : undefined;
}

/** The size of an area, by the shoelace formula. It can only be compared with other areas of the same map. */
function areaOf(points: readonly Coordinates[]): number {
  const twice = points.reduce((sum, point, index) => {
    const next = points[(index + 1) % points.length]!;
    return sum + point.lng * next.lat - next.lng * point.lat;
  }, 0);
  return Math.abs(twice) / 2;
}
