/** @jest-environment ./src/testing/withBackend.ts */
import { act, screen, waitFor } from '@testing-library/react-native';

import { setPendingTextResult } from '@/components/editors/editorHandBack';
import { searchResult } from '@/components/editors/searchResult';
import { formatTime24 } from '@/lib/time/time24';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';

import { endDayFrom, roundUpTo15 } from './quickTimes';

const SOFIA = 'sofia@sentrova.test';
const service = backend.serviceClient();

/** Opens a field's editor, leaves a result there and returns to the form. */
async function edit(row: RegExp, leaveResult: () => void) {
  // The form's route name is read before the press, because the two waits below compare with it:
  // first the route must differ, so the editor is open, and then it must be the same again.
  const form = navigationRef.getCurrentRoute()?.name;
  await press(row);
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).not.toBe(form));
  act(() => {
    // The result is left before going back, so it is already waiting when the form returns.
    leaveResult();
    navigationRef.goBack();
  });
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe(form));
}

const type = (row: RegExp, fieldKey: string, value: string) =>
  edit(row, () => setPendingTextResult({ fieldKey, value }));

async function pickVenue(fieldKey: string) {
  // Whichever venue in that zone comes first will do. With single and throwOnError the test stops
  // here if there is none, and not later with a confusing mismatch.
  const { data: venue } = await service
    .from('venues')
    .select('bubble_id, name, time_zone')
    .eq('time_zone', 'America/Chicago')
    .limit(1)
    .single()
    .throwOnError();
  const value = JSON.stringify({ id: venue.bubble_id, name: venue.name, timeZone: venue.time_zone });
  await edit(/^Venue/, () => searchResult.set({ fieldKey, value }));
  return venue;
}

/**
 * The whole list comes back, not one row, so that a duplicate event makes the comparison in the
 * first test fail.
 */
const stored = async (name: string) =>
  (await service.from('events').select().eq('event_name', name).throwOnError()).data!;

test('the quick form asks for a name and a venue, and a second try makes no second event', async () => {
  await openScreen(SOFIA, 'QuickCreateEvent');
  await press('Create Event');
  await screen.findByText('Missing event name');
  await press('OK');
  // The spaces around the name are deliberate: the event is looked up as 'Pier Night' below, so
  // they must be gone by the time it is stored.
  await type(/^Name/, 'qceEventName', ' Pier Night ');
  await press('Create Event');
  await screen.findByText('Missing timezone');
  await press('OK');
  const venue = await pickVenue('qceVenue');

  // The first try to create the event fails and the form stays filled in, so the second press
  // after liftFaults sends the same values again.
  await backend.fault({ kind: 'fail', path: '/rpc/create_event_with_shifts' });
  await press('Create Event');
  await screen.findByText('Error');
  await press('OK');
  await backend.liftFaults();
  await press('Create Event');
  await screen.findByText('"Pier Night" saved.');
  const events = await stored('Pier Night');
  expect(events).toEqual([expect.objectContaining({ venue: venue.bubble_id, time_zone: 'America/Chicago' })]);
});

test('the one-page form reads its times by the clocks of the venue, and of the phone without one', async () => {
  await openScreen(SOFIA, 'CreateEventSimple');
  expect(await screen.findByRole('button', { name: 'Create Event' })).toBeDisabled();
  await type(/^Event Name/, 'eventName', 'Coast Run');
  await pickVenue('venueSelection');
  await screen.findByText(/^Times shown in the venue's time zone/);
  await press('Clear the venue');
  await screen.findByText(/^Times shown in this phone's time zone/);
  await pickVenue('venueSelection');
  await press('Create Event');
  await screen.findByText('"Coast Run" has been created successfully.');
  const [event] = await stored('Coast Run');
  // The stored times are formatted in the venue's zone, so the result doesn't depend on the zone
  // of the machine that runs the test.
  const times = [event.start_date, event.end_date].map((time) => formatTime24(time, 'America/Chicago'));
  expect(times).toEqual(['08:00', '20:00']);
  expect(event.division_visibility).toEqual(['Halvoric']);
});

// Minute 7 gives ceil(7 / 15) * 15 = 15. At 10:15:40 the seconds are ignored, so the quarter stays
// 15. Minute 50 gives 60, which Date carries over into the next hour, here midnight.
test.each([
  ['10:07:30', '10:15'],
  ['10:15:40', '10:15'],
  ['23:50:00', '00:00'],
])('an event that is made at %s begins at %s', (now, start) =>
  expect(formatTime24(roundUpTo15(new Date(`2031-03-01T${now}`)))).toBe(start),
);

// In the first row the start moves to the 12th at 23:15. The old end day, the 11th, is before
// that, so the 12th is tried, but 00:15 on the 12th is still too early and the end becomes the
// 13th. In the last row the end day is already later than the start and stays the 11th.
test.each([
  ['later, after an end at night', '10T23:15', '11T00:15', '12', '13'],
  ['later, by day', '10T14:00', '10T15:00', '12', '12'],
  ['earlier', '10T23:15', '11T00:15', '8', '11'],
])('an event that is moved to a day %s doesn’t end before it starts', (_, start, end, to, endDay) => {
  const [startTime, endTime] = [new Date(`2031-03-${start}`), new Date(`2031-03-${end}`)];
  const startDate = new Date(2031, 2, Number(to), startTime.getHours(), startTime.getMinutes());
  const dates = { startDate: startTime, startTime, endDate: endTime, endTime };
  expect(endDayFrom(startDate, dates).getDate()).toBe(Number(endDay));
});
