/*
 * Checks how places are categorised and coloured, how the list is searched and grouped, and how
 * recent choices are kept for each event.
 */
import type { EventLocation } from '../dispatch/eventLocations';

import { categoryFor, getMarkerColor, getRecents, listPlaces, pushRecent } from './places';

const place = (id: string, more: Partial<EventLocation> = {}): EventLocation => ({
  id,
  name: id,
  lat: 1,
  lng: 1,
  location_type: null,
  location_subtype: null,
  zone_grid: null,
  description: null,
  fill_color: null,
  stroke_color: null,
  ...more,
});

test.each([
  ['response', 'mile_marker', 'response', '#C22026'],
  ['medical_facility', 'hydration', 'medical', '#2659D2'],
  ['poi', 'bag_check', 'medical', '#F5A623'],
  ['poi', 'start_finish', 'course', '#2659D2'],
  ['staging', null, 'staging', '#FAB515'],
  ['access', null, 'other', '#17DB4E'],
])('a place of the kind %s/%s is listed under %s', (location_type, location_subtype, category, color) => {
  const kind = { location_type, location_subtype };
  expect([categoryFor(kind), getMarkerColor(kind)]).toEqual([category, color]);
});

test('places are found by name, zone or description, and those chosen lately come first', () => {
  const places = [
    place('Dock', { zone_grid: 'C1' }),
    place('Post', { location_type: 'staging', description: 'At the north gate' }),
  ];
  // Reduces each entry to its heading and id. No place has the id "gone", so it must drop out of
  // the recents.
  const list = (text: string, chip: 'all' | 'staging' = 'all') =>
    listPlaces(places, ['gone', 'Post'], { text, chip }).map(({ heading, place: { id } }) => [heading, id]);
  expect(list(' ')).toEqual([
    ['Recents', 'Post'],
    ['Staging', 'Post'],
    ['Other', 'Dock'],
  ]);
  expect(list(' NORTH ')).toEqual([['1 result', 'Post']]);
  expect(list('c1')).toEqual([['1 result', 'Dock']]);
  // The dock matches "c1" but belongs to Other, so the staging chip removes it before the search.
  expect(list('c1', 'staging')).toEqual([]);
  expect(list('', 'staging')).toEqual([['Staging', 'Post']]);
});

test('the phone remembers the last eight choices of each event', async () => {
  // Each push reads the stored list before writing it, so they are awaited in turn. The ninth push
  // drops "a". The tenth brings it back to the front and drops "b".
  for (const id of 'abcdefghia') await pushRecent('fair', id);
  expect(await getRecents('fair')).toEqual([...'aihgfedc']);
  expect(await getRecents('gala')).toEqual([]);
});
