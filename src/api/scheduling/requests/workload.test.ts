/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';

import { getRequesterStatsBatch, hoursBetween } from './workload';

// A Wednesday, from 12:00 to 20:00 in New York.
const DECIDED = { startDate: '2031-03-05T17:00:00Z', endDate: '2031-03-06T01:00:00Z' };
const at = (shift_start_date: string, shift_end_date: string) => ({ shift_start_date, shift_end_date });

test("the hours of the shift's week by the firm's clock, and the rest around the shift", async () => {
  await setShifts(
    { bubble_id: 'sunday before', provider: MAYA, ...at('2031-03-03T01:00:00Z', '2031-03-03T04:00:00Z') },
    { bubble_id: 'monday', provider: MAYA, ...at('2031-03-03T14:00:00Z', '2031-03-03T22:00:00Z') },
    { bubble_id: 'night before', provider: MAYA, ...at('2031-03-05T03:00:00Z', '2031-03-05T11:57:00Z') },
    {
      ...{ bubble_id: 'draft on Sunday evening', provider: MAYA, status: 'Unpublished' },
      ...at('2031-03-10T00:00:00Z', '2031-03-10T03:00:00Z'),
    },
    {
      ...{ bubble_id: 'off', provider: MAYA, status: 'Cancelled' },
      ...at('2031-03-06T14:00:00Z', '2031-03-06T20:00:00Z'),
    },
  );
  await signIn('sofia@sentrova.test');
  const workload = await getRequesterStatsBatch([MAYA, HANA, 'nobody'], DECIDED);
  // The week runs from Monday to Sunday in New York, so the shift on Sunday 2 March, 20:00 to
  // 23:00, falls outside it. Monday's 8 hours and the night's 8.95 make 16.95, and the draft's 3
  // bring the total to 19.95. The cancelled shift counts nowhere, so the next one is the draft, 95
  // hours later. From 11:57 to 17:00 are 5.05 hours, which round to 5.1.
  expect(workload.get(MAYA)).toEqual({
    weeklyAssignedHours: 16.95,
    weeklyTotalHours: 19.95,
    weeklyShiftCount: 3,
    downtimeBeforeHours: 5.1,
    downtimeAfterHours: 95,
  });
  expect(workload.get(HANA)).toMatchObject({ weeklyTotalHours: 0, downtimeBeforeHours: null });
  // Hana has no shifts but still gets an entry, while 'nobody' gets none.
  expect(workload.size).toBe(2);

  // A provider who asks about a colleague gets an empty list, not an error.
  const maya = await backend.signedIn('maya@sentrova.test');
  const { data } = await maya.rpc('user_shift_stats_live', { p_bubble_user_ids: [HANA] });
  expect(data).toEqual([]);
});

// Equal times give null, but two minutes give 0. 7 hours and 57 minutes are 7.95 and round to 8.
// An empty time parses to NaN, which isn't above 0, hence null.
test.each([
  ['2031-03-05T10:00Z', '2031-03-05T10:00Z', null],
  ['2031-03-05T10:00Z', '2031-03-05T10:02Z', 0],
  ['2031-03-05T10:00Z', '2031-03-05T17:57Z', 8],
  ['2031-03-05T10:00Z', '', null],
])('from %s to %s: %s hours of rest', (earlier, later, hours) => {
  expect(hoursBetween(earlier, later)).toBe(hours);
});
