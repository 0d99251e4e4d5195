/*
 * Tests how an open chart holds up when reads fail, arrive late or cross with writes, and when the
 * reminder to take vitals is due. The reads and writes of charts are replaced by mocks that each
 * test steers, while the mapping of rows and the provider itself are real. The reminder is tested
 * as a hook of its own, without the provider.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import type { ReactNode } from 'react';

import { isPatched, mapRowToNativeChart, updateChart, type ChartRow } from '@/api/charts/chart';
import type { ChartRecord } from '@/api/charts/reads';
import { changed, forgetReads } from '@/services/data/reads';
import { phoneClock } from '@/services/serverClock';

import { ChartProvider, useChart } from './ChartProvider';
import { useVitalReminder } from './useVitalReminder';

jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual('@react-navigation/native'),
  useIsFocused: () => true,
}));
jest.mock('@/api/charts/chart', () => ({
  ...jest.requireActual('@/api/charts/chart'),
  updateChart: jest.fn(),
  isPatched: jest.fn(),
}));
/**
 * Jest lifts the mock factories above the other code and lets them refer to outside variables only
 * if their names begin with "mock".
 */
const mockLoad = jest.fn<Promise<ChartRecord | null>, []>();
jest.mock('@/api/charts/reads', () => ({
  chartRecord: (chartId: string) => ({ name: ['charts', chartId], load: mockLoad }),
}));

const stored = (fields: Partial<ChartRow>): ChartRecord => ({
  chart: mapRowToNativeChart({ id: 'c', chief_complaint: 'Headache', ...fields } as ChartRow),
  vitals: [],
  treatments: [],
  injuries: [],
  signatures: [],
  eventTimeZone: null,
  writers: {},
});
const wrapper = ({ children }: { children: ReactNode }) => (
  <ChartProvider chartId="c">{children}</ChartProvider>
);

async function openChart() {
  mockLoad.mockResolvedValue(stored({ triage_level: 'green' }));
  const { result } = renderHook(useChart, { wrapper });
  await waitFor(() => expect(result.current.chart?.triageLevel).toBe('green'));
  expect(result.current.isFresh).toBe(true);
  // Returns a function, since each render replaces result.current: a value taken here would go
  // stale after the first change.
  return () => result.current;
}

beforeEach(() => {
  jest.mocked(updateChart).mockReset().mockResolvedValue(true);
  jest.mocked(isPatched).mockReset().mockResolvedValue(false);
});
// Every test of the provider opens the same chart 'c', so what one has read must not reach the
// next.
afterEach(forgetReads);

test('a chart that can’t be read again stays, as an old copy that no form trusts', async () => {
  const shown = await openChart();
  mockLoad.mockRejectedValue(new Error('Nobody answers'));
  await act(() => shown().refresh());
  await waitFor(() => expect(shown().oldSince).not.toBeNull());
  expect(shown()).toMatchObject({ chart: { triageLevel: 'green' }, isFresh: false, failed: false });
});

test('what was asked for before a write doesn’t take the write back', async () => {
  const shown = await openChart();
  let answer = (_record: ChartRecord) => {};
  // The order matters: the read that changed() sets off takes this promise, which stays open until
  // the test answers it. Later reads get one that never settles, so only the late answer could
  // bring 'green' back.
  mockLoad.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  act(() => changed('charts'));
  mockLoad.mockReturnValue(new Promise(() => {}));
  await act(() => shown().patchChart({ triage_level: 'red' }));
  await waitFor(() => expect(shown().chart?.triageLevel).toBe('red'));
  answer(stored({ triage_level: 'green' }));
  // Gives the late answer time to reach the screen; without the wait, the check below could pass
  // before it had any effect.
  await act(() => new Promise((resolve) => setTimeout(resolve, 20)));
  expect(shown().chart?.triageLevel).toBe('red');
});

test('a refused write changes nothing and says why', async () => {
  const shown = await openChart();
  jest.mocked(updateChart).mockRejectedValue(new Error('Save was blocked'));
  await act(() => expect(shown().patchChart({ triage_level: 'red' })).rejects.toThrow('Save was blocked'));
  expect(shown().chart?.triageLevel).toBe('green');

  // After a failed write, the app looks whether it has arrived after all.
  jest.mocked(isPatched).mockResolvedValue(true);
  // updateChart still rejects here. The write counts as done only because isPatched now finds it
  // on the server.
  await act(() => shown().patchChart({ triage_level: 'red' }));
  await waitFor(() => expect(shown().chart?.triageLevel).toBe('red'));
});

test('vitals are due after a quarter of an hour, again after a break, and at once after new ones', () => {
  // Jest's fake timers also hold Date still, so advancing them ages the vitals and fires the
  // hook's timers together.
  jest.useFakeTimers();
  const MINUTE_MS = 60_000;
  const taken = (minutesAgo: number) => ({
    recordedAt: new Date(Date.now() - minutesAgo * MINUTE_MS).toISOString(),
  });
  const first = taken(14);
  const { result, rerender } = renderHook(
    ({ vitals }: { vitals: { recordedAt: string }[] }) => useVitalReminder(vitals, inCare),
    {
      initialProps: { vitals: [first] },
    },
  );
  const pass = (minutes: number) => act(() => jest.advanceTimersByTime(minutes * MINUTE_MS));
  expect(result.current).toMatchObject({ minutesSinceLastVital: 14, shouldRemind: false });
  pass(1);
  expect(result.current.shouldRemind).toBe(true);
  act(() => result.current.dismissReminder());
  // The reminder was put off when the vitals were 15 minutes old. It stays away for 14 minutes
  // more and returns at the fifteenth.
  pass(14);
  expect(result.current.shouldRemind).toBe(false);
  pass(1);
  expect(result.current.shouldRemind).toBe(true);

  // The vitals are 30 minutes old by now. With the phone's clock taken to be an hour ahead, they
  // lie half an hour in the future, so nothing is due.
  act(() => phoneClock.change({ minutesAhead: 60 }));
  expect(result.current.shouldRemind).toBe(false);
  act(() => phoneClock.change({ minutesAhead: 0 }));

  act(() => result.current.dismissReminder());
  // These vitals are newer than the first, which are 30 minutes old, but already 20 minutes old
  // themselves. The reminder just put off belonged to the earlier ones and doesn't hold this one
  // back.
  rerender({ vitals: [first, taken(20)] });
  expect(result.current.shouldRemind).toBe(true);
  jest.useRealTimers();
});

/**
 * A negative number gives a time to come: minutesAgo(-60) is in an hour.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
const inCare = {
  intakeTime: null,
  dischargeTime: null,
  chartStatus: 'in_progress',
};

test.each([
  ['whoever came a quarter of an hour ago', {}, true],
  ['whoever has just come', { intakeTime: minutesAgo(5) }, false],
  ['whoever came at a time that nobody knows', { intakeTime: null }, false],
  ['whoever leaves later', { dischargeTime: minutesAgo(-60) }, true],
  ['whoever has left', { dischargeTime: minutesAgo(1) }, false],
  ['whoever fainted after a Fast Track', { isFastTrack: true }, true],
  ['a completed chart', { chartStatus: 'completed' }, false],
])('the first vitals are due for %s: %j', (_, fields, isDue) => {
  // The case's fields come last, so they override an arrival 16 minutes ago, just past the quarter
  // of an hour. Without vitals the reminder counts from the arrival, which is why an unknown one
  // never makes them due.
  const patient = { ...inCare, intakeTime: minutesAgo(16), ...fields };
  const { result } = renderHook(() => useVitalReminder([], patient));
  expect(result.current).toMatchObject({ minutesSinceLastVital: null, shouldRemind: isDue });
});
