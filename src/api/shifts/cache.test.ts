/*
 * Checks how shifts are stored, merged and dropped, by a clock that is set to `NOW` and moved only
 * by hand. Shifts are merged into the list or stored as the active one and then loaded again,
 * often right at a limit and a millisecond past it. The cases share one storage, so it is emptied
 * before each.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { hushConsole } from '@/testing/hushConsole';

import {
  cacheActiveShift,
  clearAllShiftCache,
  loadCachedActiveShift,
  loadCachedShiftsList,
  mergeShiftsIntoCache,
} from './cache';
import type { Shift } from './shift';

const NOW = Date.parse('2026-06-06T12:00:00.000Z');
const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

const at = (ms: number) => new Date(NOW + ms).toISOString();
const days = (count: number) => ({ startDate: at(count * DAY), endDate: at(count * DAY + HOUR) });
const shift = (shiftId: string, fields: Partial<Shift> = {}) =>
  ({ shiftId, startDate: at(0), endDate: at(HOUR), status: 'not_checked_in', ...fields }) as Shift;

beforeEach(async () => {
  // Dates come from the fake clock, but these three callbacks stay real, so that awaited work that
  // relies on them can still finish.
  jest.useFakeTimers({ now: NOW, doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask'] });
  hushConsole();
  await AsyncStorage.clear();
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('fresh shifts win, but for what only this phone knows', async () => {
  await mergeShiftsIntoCache([
    shift('a', { clockInTime: at(0), etaMinutes: 15 }),
    shift('over', { startDate: at(-2 * HOUR), endDate: at(-HOUR) }),
  ]);
  // A key that is present wins even when undefined, so the clock-in goes, while `etaMinutes` is
  // absent here and stays 15. The shift with the empty id is dropped.
  const merged = await mergeShiftsIntoCache([shift('a', { clockInTime: undefined }), shift('')]);

  expect(merged.map(({ shiftId }) => shiftId)).toEqual(['a', 'over']);
  expect(merged[0]).toMatchObject({ clockInTime: undefined, etaMinutes: 15 });
  expect(await loadCachedShiftsList()).toEqual(JSON.parse(JSON.stringify(merged)));
});

// An end exactly 90 days ago is already too old. An empty end date parses to NaN, fails that
// comparison and so is kept.
test('shifts are kept until 90 days after their end, the list for a day', async () => {
  const kept = await mergeShiftsIntoCache([
    shift('old', { endDate: at(-90 * DAY) }),
    shift('just not', { endDate: at(-90 * DAY + 1) }),
    shift('endless', { endDate: '' }),
  ]);
  expect(kept.map(({ shiftId }) => shiftId)).toEqual(['just not', 'endless']);
  jest.setSystemTime(NOW + DAY);
  expect(await loadCachedShiftsList()).toHaveLength(2);
  jest.setSystemTime(NOW + DAY + 1);
  expect(await loadCachedShiftsList()).toBeNull();
});

// Engaged shifts last through exactly 4 hours after their end. Without a check-in or departure, a
// shift goes as soon as its end has passed.
test.each<[string, Partial<Shift>, boolean]>([
  ['coming', {}, true],
  ['over, and nobody came', { endDate: at(-1) }, false],
  ['over for 4 hours, checked in', { endDate: at(-4 * HOUR), status: 'checked_in' }, true],
  ['over for longer, checked in', { endDate: at(-4 * HOUR - 1), status: 'checked_in' }, false],
  [
    'over for longer, checked in, but worked on since',
    { endDate: at(-5 * HOUR), status: 'checked_in', lastExtendedAt: at(-HOUR) },
    true,
  ],
  ['over for longer, on the way', { endDate: at(-4 * HOUR - 1), enrouteTime: at(-9 * HOUR) }, false],
  ['clocked out', { clockOutTime: at(0) }, false],
])('the active shift, when %s', async (_, fields, isKept) => {
  await cacheActiveShift(shift('a', fields));
  expect(await loadCachedActiveShift()).toEqual(isKept ? shift('a', fields) : null);
  expect(await AsyncStorage.getItem('sentrova_active_shift')).toEqual(isKept ? expect.any(String) : null);
});

test('a shift that the server no longer lists is gone, unless it is over or too late for the list', async () => {
  const listed = Array.from({ length: 50 }, (_, day) => shift(`${day}`, days(day + 1)));
  await mergeShiftsIntoCache([
    shift('over', { endDate: at(-1) }),
    shift('withdrawn', days(20)),
    shift('far ahead', days(70)),
  ]);
  const ids = async (fresh: Shift[]) => (await mergeShiftsIntoCache(fresh)).map(({ shiftId }) => shiftId);
  // 50 fresh shifts count as a list cut off at day 50: day 20 should have been in it, but day 70
  // may just not have fitted. The filter leaves only the ids that aren't numbers.
  expect((await ids(listed)).filter((id) => Number.isNaN(Number(id)))).toEqual(['far ahead', 'over']);
  // A single shift is a whole list, so whatever else isn't over yet counts as withdrawn, day 70
  // included.
  expect(await ids(listed.slice(0, 1))).toEqual(['0', 'over']);
});

test('what cannot be read counts as missing, and a cleared cache is gone', async () => {
  await AsyncStorage.setItem('sentrova_shifts_list', '{');
  expect(await loadCachedShiftsList()).toBeNull();
  expect(await mergeShiftsIntoCache([shift('c')])).toEqual([shift('c')]);
  await clearAllShiftCache();
  expect(await AsyncStorage.getAllKeys()).toEqual([]);
});
