import { mapRowToNativeChart, type ChartRow } from '../chart';

import {
  dispositionEntry,
  dispositionPatch,
  isDispositionComplete,
  pendingTransportOf,
  pendingTransportPatch,
  refusalDoubt,
  withParty,
  type ClosingKey,
} from './closeOut';
import { DISPOSITIONS } from './dispositions';
import { pickedMoment } from './momentOfCare';

const chartWith = (row: Partial<ChartRow>) => mapRowToNativeChart(row as ChartRow);
const EARLIER = '2026-07-04T01:10:00Z';
const OPENED = '2026-07-04T02:30:45.000Z';
const now = Date.parse(OPENED);
const cameAt = (intake_time: string) => ({ chart: chartWith({ intake_time }), vitals: [], treatments: [] });

test.each<[ClosingKey, disposition: string | null, at: string]>([
  // Without a disposition, the stored time is that of a planned transport.
  ['DISCHARGE', null, OPENED],
  ['DECEASED', null, OPENED],
  ['TRANSPORTED', null, EARLIER],
  ['DISCHARGE', DISPOSITIONS.DISCHARGE, EARLIER],
  ['REFUSED_CARE', DISPOSITIONS.DISCHARGE, OPENED],
  ['REFUSED_CARE', DISPOSITIONS.REFUSED_CARE, EARLIER],
])('%s after %s begins with the right time', (key, disposition, at) => {
  const chart = chartWith({ disposition, disposition_at: EARLIER });
  expect(dispositionEntry(chart, key, OPENED).at).toBe(at);
});

test.each<[stored: string | null, written: string | undefined]>([
  [null, undefined],
  ['Unknown', undefined],
  ['Penicillin', undefined],
  [' nkda ', 'NKDA'],
])('a release leaves the allergies %p as %p', (allergies, written) => {
  const chart = chartWith({ allergies });
  const patch = dispositionPatch('DISCHARGE', dispositionEntry(chart, 'DISCHARGE', OPENED), chart);
  expect(patch.allergies).toBe(written);
});

test('parties that another form asked for are no answer, and "None" stands alone', () => {
  const chart = chartWith({
    disposition: DISPOSITIONS.DECEASED,
    disposition_parties_notified: ['none'],
    disposition_narrative: 'Found at the gate.',
  });
  const entry = dispositionEntry(chart, 'DECEASED', OPENED);
  expect(isDispositionComplete('DECEASED', entry, now)).toBe(false);
  expect(isDispositionComplete('DECEASED', { ...entry, partiesNotified: ['family'] }, now)).toBe(true);
  expect(withParty(['security', 'medical_lead'], 'none')).toEqual(['none']);
  expect(withParty(['none'], 'security')).toEqual(['security']);
});

test('nobody dies or leaves in the future, but the running minute has come', () => {
  const entry = {
    ...dispositionEntry(chartWith({}), 'DECEASED', OPENED),
    narrative: 'x',
    partiesNotified: ['family'],
  };
  const isFine = (at: string) => isDispositionComplete('DECEASED', { ...entry, at }, now);
  expect(isFine('2026-07-04T02:30:59Z')).toBe(true);
  expect(isFine('2026-07-04T02:31:00Z')).toBe(false);
});

test('a pending transport writes a time that has come, takes a wrong one back, and leaves a disposition’s alone', () => {
  const waiting = chartWith({ disposition_at: EARLIER });
  const released = chartWith({ disposition: DISPOSITIONS.DISCHARGE, disposition_at: EARLIER });
  const timeOf = (chart: typeof waiting, at: string | null) =>
    pendingTransportPatch({ ...pendingTransportOf(chart), at }, chart, now).disposition_at;
  expect(pendingTransportOf(waiting).at).toBe(EARLIER);
  expect(pendingTransportOf(released).at).toBeNull();
  expect(timeOf(waiting, OPENED)).toBe(OPENED);
  expect(timeOf(waiting, '2026-07-04T04:00:00Z')).toBeUndefined();
  expect(timeOf(waiting, null)).toBeNull();
  expect(timeOf(released, null)).toBeUndefined();
});

test('only an adult who was found able to decide refuses without a warning', () => {
  const doubtOf = (minor: boolean, capacity: boolean | null) =>
    refusalDoubt(chartWith({ minor, decisional_capacity_bool: capacity }))?.badge;
  expect(doubtOf(false, true)).toBeUndefined();
  expect(doubtOf(true, true)).toMatch(/^Minor/);
  expect(doubtOf(false, false)).toMatch(/^Capacity impaired/);
  expect(doubtOf(false, null)).toMatch(/^Capacity not assessed/);
});

test.each([
  ['22:50', '2026-07-04T02:50:00.000Z', 'the evening before'],
  ['00:05', '2026-07-04T04:05:00.000Z', 'today'],
  ['13:00', '2026-07-03T17:00:00.000Z', 'the day before'],
])('at ten past midnight %s is %s: %s', (time, instant) => {
  const picked = new Date(`2026-07-04T${time}:00`);
  const [intake, tenPast] = ['2026-07-04T02:15:00Z', Date.parse('2026-07-04T04:10:00Z')];
  expect(pickedMoment(picked, 'America/New_York', cameAt(intake), tenPast)).toBe(instant);
});

test.each([
  ['00:10', '2026-07-04T04:10:00.000Z', 'a quarter of an hour ahead, and not a day ago'],
  ['23:20', '2026-07-04T03:20:00.000Z', 'just before the intake'],
])('at five to midnight %s is %s: %s', (time, instant) => {
  const picked = new Date(`2026-07-03T${time}:00`);
  const [intake, fiveTo] = ['2026-07-04T03:30:00Z', Date.parse('2026-07-04T03:55:00Z')];
  expect(pickedMoment(picked, 'America/New_York', cameAt(intake), fiveTo)).toBe(instant);
});

test.each([
  ['in the second of them', '06:20', '2026-11-01T06:10:00.000Z'],
  ['in the first of them', '05:20', '2026-11-01T05:10:00.000Z'],
])(
  'ten past one, which comes twice as the clocks go back, is the last that has come: %s',
  (_, utc, instant) => {
    const now = Date.parse(`2026-11-01T${utc}:00Z`);
    const picked = new Date('2026-11-01T01:10:00');
    expect(pickedMoment(picked, 'America/New_York', cameAt('2026-11-01T04:00:00Z'), now)).toBe(instant);
  },
);
