/** @jest-environment node */
import { toActiveIncident, withIncidentChanges } from './activeIncident';
import { deriveInitials, isLatitude, parseCoordinateInput } from './creation';
import {
  cleanIncidentLocation,
  getIncidentStatusColor,
  getUnitStatusColor,
  getUnitStatusTextColor,
  isTransportCapable,
  isUnitActive,
  isUnitOOS,
} from './vocabulary';

// The columns are the background, the text color, whether it is out of service and whether it is
// active. Tent Standby has no color of its own and gets the grey fallback. The prefix `OOS` is
// matched by case, so 'oos - meal break' counts as active, and so does an empty status.
test.each([
  ['OOS - Tent Standby', '#6B6B6B', '#FFFFFF', true, false],
  ['OOS - Logged Off', '#666666', '#FFFFFF', true, false],
  ['oos - meal break', '#6B6B6B', '#FFFFFF', false, true],
  ['Start of Shift', '#ffb000', '#ffffff', false, false],
  ['Ext Patient Care', '#d00000', '#fed66e', false, true],
  ['', '#6B6B6B', '#FFFFFF', false, true],
])('the unit status %p', (status, background, text, isOut, isActive) => {
  expect([getUnitStatusColor(status), getUnitStatusTextColor(status)]).toEqual([background, text]);
  expect([isUnitOOS(status), isUnitActive(status)]).toEqual([isOut, isActive]);
});

// Unit types are matched by case, so 'ambulance' fails, and null is read as empty text.
test('what can take patients, and where they are', () => {
  const types = ['Medical Cart - BLS', 'Ambulance - ALS', 'Medical Bike Unit', 'ambulance', null];
  expect(types.map(isTransportCapable)).toEqual([true, true, false, false, false]);
  expect(getIncidentStatusColor('')).toBe('#26262C');
  // Case doesn't matter here, but something must follow "at ", and a line break after it prevents
  // the match. The last three places therefore stay as they are.
  const places = ['FLAG DOWN AT GATE 4', 'Flag Down at ', 'Flag Down — Gate 4', 'Flag Down at a\nb'];
  expect(places.map(cleanIncidentLocation)).toEqual(['Flag Down', ...places.slice(1)]);
});

test('a live row empties what dispatch has removed, and keeps what it does not tell', () => {
  const held = toActiveIncident({
    id: 'a',
    incident_num: 3,
    location: 'Gate 4',
    location_lat: 1,
    details: 'Awake',
  });
  expect(held).toMatchObject({ locationEdited: false, priority: null });
  // A null in the row empties a field, while a missing one, such as `details`, keeps its value.
  // The held id 'a' also stays, although the row says 'b'.
  const row = { id: 'b', location: null, location_lat: null, priority: 2 };
  expect(withIncidentChanges(held, row)).toEqual({
    ...held,
    location: null,
    locationLat: null,
    priority: 2,
  });
});

test('what dispatchers type', () => {
  // '1e999' overflows to infinity and counts as no number, like 'x'.
  expect(['', ' 1.5 ', 'x', '1e999', '-90'].map(parseCoordinateInput)).toEqual([null, 1.5, null, null, -90]);
  expect([-90, 90.5, null].map(isLatitude)).toEqual([true, false, false]);
  expect(['Dispatcher', 'Dario de Petrov', 'jo.lee@sentrova.test', ''].map(deriveInitials)).toEqual([
    'DI',
    'DP',
    'JL',
    '',
  ]);
});
