import type { EventZone } from '@/api/dispatch/eventLocations';

import { placeAt, pointAt, siteMargins, viewOfAll } from './mapView';
import { shapesOf } from './siteZones';

const zone = (id: string, coordinates: [number, number][], more: Partial<EventZone> = {}): EventZone => ({
  id,
  name: null,
  location_subtype: null,
  coordinates,
  fill_color: null,
  fill_opacity: null,
  stroke_color: null,
  stroke_width: null,
  stroke_dash: null,
  geometry_type: 'Polygon',
  ...more,
});
const square = (size: number): [number, number][] => [
  [0, 0],
  [size, 0],
  [size, size],
  [0, size],
];

test('small areas lie over large ones, then lines, then points', () => {
  const shapes = shapesOf([
    zone('gate', [[0, 0]], { geometry_type: 'Point' }),
    zone('path', square(1).slice(0, 2), { stroke_dash: 'dashed', stroke_width: 3 }),
    zone('small', square(1)),
    zone('nothing', [[0, 0]]),
    zone('large', square(2), { fill_color: '#102030', fill_opacity: 1 }),
  ]);
  expect(shapes.map(({ id, kind }) => [id, kind])).toEqual([
    ['large', 'area'],
    ['small', 'area'],
    ['path', 'line'],
    ['gate', 'dot'],
  ]);
  expect(shapes.map(({ fill }) => fill).slice(0, 2)).toEqual(['#102030ff', '#6464FF33']);
  expect(shapes[2]!.dashes).toEqual([9, 6]);
});

test.each([
  ['upright', { width: 400, height: 800 }, { width: 320, height: 400 }],
  ['sideways', { width: 844, height: 390 }, { width: 764, height: 170 }],
  ['sideways in an old phone', { width: 667, height: 375 }, { width: 587, height: 155 }],
])('%s, the whole site fills the free part of the map, and a point leads back', (_, size, room) => {
  const site = [
    { lat: 40, lng: -74 },
    { lat: 40.01, lng: -73.99 },
  ];
  const view = viewOfAll(site, size, siteMargins(size.height));
  const corners = site.map((place) => pointAt(view, place));
  const [west, east] = corners;
  const filled = Math.max((east!.x - west!.x) / room.width, (west!.y - east!.y) / room.height);
  expect(filled).toBeCloseTo(1);
  corners.forEach(({ x, y }, index) => {
    expect(Math.abs(x)).toBeLessThanOrEqual(room.width / 2 + 0.1);
    const fromTop = y + size.height / 2;
    expect(fromTop).toBeGreaterThanOrEqual(179.9);
    expect(fromTop).toBeLessThanOrEqual(180 + room.height + 0.1);
    const { lat, lng } = placeAt(view, { x, y });
    expect([lat, lng]).toEqual([expect.closeTo(site[index]!.lat), expect.closeTo(site[index]!.lng)]);
  });
  expect(viewOfAll(site.slice(0, 1), size, { top: 0, right: 0, bottom: 0, left: 0 }).scale).toBeLessThan(
    Infinity,
  );
});
