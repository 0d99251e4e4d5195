/*
 * Checks that a venue's location comes from the whole address where that can be read, and
 * otherwise from the separate parts.
 */
import { resolveVenueLocation } from './venueAddress';

const parts = { street_address: ' 1 Main St ', city: 'Austin', state: 'tx', zip_code: '78701' };
const composed = '1 Main St, Austin, TX 78701';

// Coordinates count only as numbers, so the text "30.1" is dropped while the longitude stays. The
// texts "null" and "42" are valid JSON but hold no address, so the parts are used.
test.each([
  [
    '{"address":" 9 Elm Rd ","lat":30.1,"lng":-97.7}',
    { address: '9 Elm Rd', latitude: 30.1, longitude: -97.7 },
  ],
  [
    { address: '', lat: '30.1', lng: -97.7 },
    { address: composed, longitude: -97.7 },
  ],
  [' 9 Elm Rd ', { address: '9 Elm Rd' }],
  ['null', { address: composed }],
  ['42', { address: composed }],
  [42, { address: composed }],
  [undefined, { address: composed }],
])('the whole address %p gives %p', (full_address, location) => {
  expect(resolveVenueLocation({ ...parts, full_address })).toEqual(location);
});

test('what is missing leaves no gaps', () => {
  // "Texas" is longer than a code of two or three letters, so it's left out.
  expect(resolveVenueLocation({ ...parts, state: 'Texas' }).address).toBe('1 Main St, Austin, 78701');
  expect(resolveVenueLocation({ state: 'tx' }).address).toBe('TX');
  expect(resolveVenueLocation({})).toEqual({ address: '' });
  expect(resolveVenueLocation(null)).toEqual({ address: '' });
});
