/** @jest-environment ./src/testing/withBackend.ts */
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, renderHook, screen, waitFor } from '@testing-library/react-native';
import type { ComponentProps, ReactNode } from 'react';

import { searchResult } from '@/components/editors/searchResult';
import { forgetReads } from '@/services/data/reads';
import { navigationRef } from '@/services/navigation';
import { answerAlert, waitingAlerts } from '@/services/alertQueue';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';
import { renderInApp } from '@/testing/render';

import { formatDateRange } from './formatDateRange';
import { ReviewCreateStep } from './ReviewCreateStep';
import { useCreateEvent } from './useCreateEvent';
import { bookedWindow } from './useEventDraft';

const SOFIA = 'sofia@sentrova.test';
/**
 * Reaches the tables past the screens, to find a real venue and to read back what was written.
 */
const service = backend.serviceClient();

/** Buttons at the bottom take taps only once a step has settled. */
async function next() {
  // Waits in real time, inside act so that updates during the pause are applied before the tap.
  await act(() => new Promise((resolve) => setTimeout(resolve, 400)));
  await press('Next');
}

/**
 * Takes the place of a choice in the search screen: opens it, leaves a result for the wizard's
 * venue field, and goes back.
 */
async function pickVenue() {
  // Any venue will do as long as it has a time zone, since an event without one is refused.
  const { data: venue } = await service
    .from('venues')
    .select('bubble_id, name, time_zone')
    .not('time_zone', 'is', null)
    .limit(1)
    .single()
    .throwOnError();
  await press(/^Venue/);
  // The picker must be open by now, or goBack below would leave the wizard instead.
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('SearchPicker'));
  // The result travels as JSON text, with its own key names in place of the column names.
  const value = JSON.stringify({ id: venue.bubble_id, name: venue.name, timeZone: venue.time_zone });
  act(() => {
    searchResult.set({ fieldKey: 'wizardVenue', value });
    navigationRef.goBack();
  });
  // Shows that the wizard has taken over the result before the test moves on.
  await screen.findByText(venue.name);
  return venue;
}

// Follows the whole path through a failed save and a second try. The failure must keep the form as
// it was, including the toggled shift.
test('an event from a project keeps the link and brings the chosen shifts, once', async () => {
  await openScreen(SOFIA, 'CreateEvent');
  await press(/^Link Prairie Wind.* project, number/);
  await screen.findByText(/^Linked to: Prairie Wind/);
  await pickVenue();
  await next();
  await screen.findByText('Suggested from project');
  await next();
  // Several suggestions can bear this label. Toggling the first changes the total by three shifts,
  // and the 12 expected in the message depends on it.
  const first = (await screen.findAllByRole('switch', { name: /3x EMT/ }))[0]!;
  fireEvent.press(first);

  // Makes the write itself fail, so that the error comes after all checks have passed. It is
  // lifted before the second press.
  await backend.fault({ kind: 'fail', path: '/rpc/create_event_with_shifts' });
  await press('Create Event');
  await screen.findByText('Error');
  await press('OK');
  await backend.liftFaults();
  await press('Create Event');
  await screen.findByText(/^"Prairie Wind.*" and 12 shifts saved\.$/);
  await press('OK');
  // The wizard is left only after the success message has been answered.
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'));

  const { data: events } = await service
    .from('events')
    .select('project_id, project_label, start_date, end_date, shifts (shift_start_date, shift_end_date)')
    .like('bubble_id', 'local_event_%')
    .throwOnError();
  // One row, though Create Event was pressed twice.
  expect(events).toHaveLength(1);
  const [event] = events;
  expect(event).toMatchObject({
    project_id: expect.any(String),
    project_label: expect.stringMatching(/^Prairie Wind/),
  });
  // Holds each shift to the window of the event. The texts come from the database in one format,
  // so comparing them as strings compares their times.
  for (const { shift_start_date, shift_end_date } of event!.shifts) {
    expect(shift_start_date >= event!.start_date && shift_end_date <= event!.end_date).toBe(true);
  }
});

test('what is missing is told before anything is written, and leaving with work asks', async () => {
  await openScreen(SOFIA, 'CreateEvent');
  // A user who skips the step while a project is still loading wants no project.
  await backend.fault({ kind: 'slow', path: '/rs_dates', delayMs: 300 });
  await press(/^Link Prairie Wind/);
  // Pressed while the slowed load is still running. That the review step says "Not linked to
  // project" shows that the late result was dropped.
  await press('Skip -- Create Without Project');
  await press(/^Event Name/);
  // The name is typed on a screen of its own, so the test waits for that route before looking for
  // the field.
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('TextEditor'));
  fireEvent.changeText(await screen.findByPlaceholderText('Enter event name...'), 'Harbor Run');
  await press('Save');
  await screen.findByText('Harbor Run');
  // Both steps can be passed without a venue; the missing time zone is told only when the event is
  // to be created.
  await next();
  await next();
  await screen.findByText('Not linked to project');
  await press('Create Event');
  await screen.findByText('Missing timezone');
  await press('OK');
  // A typed name counts as work, so closing asks first, and the choice to keep editing must stay
  // on the same route.
  await press('Close');
  await screen.findByText('Discard changes?');
  await press('Keep editing');
  expect(navigationRef.getCurrentRoute()?.name).toBe('CreateEvent');

  // The wizard is opened again, as after a restart of the app.
  await openScreen(SOFIA, 'CreateEvent');
  // The name comes back without being typed again, which shows that the draft was kept.
  await screen.findByText('Harbor Run');
  await press('Close');
  // Discarding must also remove the kept draft: the next opening starts at the choice of a project
  // again.
  await press('Discard');
  await openScreen(SOFIA, 'CreateEvent');
  await screen.findByRole('button', { name: /^Link Prairie Wind/ });
});

test('projects that did not load are not "none", and who may not schedule is told', async () => {
  // Forgets lists read by earlier tests, which could otherwise be shown in place of the refused
  // one.
  await forgetReads();
  await backend.fault({ kind: 'refuse', path: '/rpc/upcoming_projects', times: null });
  await openScreen(SOFIA, 'CreateEvent');
  await screen.findByText("This didn't load");
  // A failed load must not look like an empty result, or the user would believe that there is
  // nothing to link.
  expect(screen.queryByText('No upcoming projects found')).toBeNull();
  await backend.liftFaults();
  await press('Try again');
  await screen.findAllByText('Link Project');

  // A second user, without the right to schedule, gets a message in place of the wizard.
  await openScreen('maya@sentrova.test', 'CreateEvent');
  await screen.findByText('You do not have permission to create events.');
});

const Stack = createNativeStackNavigator();
/**
 * Gives a hook a navigator to live in, without opening the real wizard.
 */
const OneScreen = ({ children }: { children: ReactNode }) => (
  <NavigationContainer>
    <Stack.Navigator>
      <Stack.Screen name="Wizard">{() => children}</Stack.Screen>
    </Stack.Navigator>
  </NavigationContainer>
);

test('while the wizard asks whether the event shall grow for its last shift, it takes no second order', async () => {
  // Months count from zero in JavaScript, so 5 is June.
  const [noon, evening, night] = [12, 18, 23].map((hour) => new Date(2031, 5, 1, hour));
  const shift = { serviceName: 'EMT', shiftType: 'EMT', quantity: 1, selected: true } as const;
  // The first shift fits into the event on June 1. The second, a day later, is what raises the
  // question.
  const draft = {
    linkedProject: null,
    projectDates: [],
    eventName: 'Fair',
    place: { venueId: 'v', venueName: 'Pier', timeZone: 'America/New_York', state: 'NY' },
    notes: '',
    shiftSuggestions: [
      { ...shift, date: '2031-06-01', startTime: '13:00', endTime: '17:00' },
      { ...shift, date: '2031-06-02', startTime: '13:00', endTime: '17:00' },
    ],
  };
  const dates = { startDate: noon!, startTime: noon!, endDate: night!, endTime: evening! };
  const form = {
    entry: [{ entered: draft, dates }, jest.fn()],
    draft,
    division: 'Halvoric',
    dates,
  } satisfies Parameters<typeof useCreateEvent>[0];
  const { result } = renderHook(() => useCreateEvent(form, jest.fn()), { wrapper: OneScreen });
  // The save goes on after create has returned; the async act lets it run up to the question.
  await act(async () => result.current.create());
  // Still busy while the question is open, which is what keeps a second tap on Create Event from
  // starting another save.
  expect(result.current.isCreating).toBe(true);
  const asked = waitingAlerts().at(-1)!;
  expect(asked.message).toMatch('This shift is on Mon, Jun 2, which is after the event ends.');
  // Once the question is answered, the hook must be ready for another try.
  await act(async () => answerAlert(asked, asked.buttons[0]!));
  expect(result.current.isCreating).toBe(false);
});

test('a booked day without times tells how long its shifts become', async () => {
  const at = (day: number, hour: number) => new Date(2031, 5, day, hour);
  // Without times, a shift made from this takes on those of the event. The second suggestion below
  // adds 13:00 to 17:00 for contrast.
  const shift = { serviceName: 'EMT', shiftType: 'EMT', quantity: 2, selected: true, date: '2031-06-02' };
  const draft = {
    linkedProject: { name: 'Prairie Wind' },
    projectDates: [],
    eventName: 'Fair',
    place: { venueId: 'v', venueName: 'Pier', timeZone: 'America/New_York', state: 'NY' },
    notes: '',
    shiftSuggestions: [shift, { ...shift, startTime: '13:00', endTime: '17:00' }],
  } as unknown as ComponentProps<typeof ReviewCreateStep>['draft'];
  await renderInApp(
    <ReviewCreateStep
      draft={draft}
      division="Halvoric"
      dates={{ startDate: at(1, 0), startTime: at(1, 8), endDate: at(3, 0), endTime: at(3, 20) }}
      onShiftSuggestionsChange={jest.fn()}
      isCreating={false}
      onCreate={jest.fn()}
    />,
  );
  // From 8:00 on June 1 to 20:00 on June 3 is two days and 12 hours, so 60 hours. The single match
  // shows that the four-hour shift gets no such note.
  expect(screen.getAllByText(/ends on/).map(({ props }) => props.children)).toEqual([
    '60 h: ends on Tue, Jun 3',
  ]);
});

test('booked days give the window of the event', () => {
  // The end is earlier on the clock than the start, so the shift runs past midnight.
  const day = { date: '2030-06-01', startTime: '19:00', endTime: '03:00', services: [] };
  // Has no times of its own and so borrows 19:00 to 03:00, which puts the end of the window on
  // June 3.
  const last = { ...day, date: '2030-06-02', startTime: null, endTime: null };
  const at = (...parts: [number, number, number, number?]) =>
    new Date(parts[0], parts[1], parts[2], parts[3] ?? 0);
  expect(bookedWindow([day, last])).toEqual({
    startDate: at(2030, 5, 1),
    startTime: at(2030, 5, 1, 19),
    endDate: at(2030, 5, 3, 3),
    endTime: at(2030, 5, 3, 3),
  });
  // An end time of its own wins over the borrowed one, and the window then ends on June 2 itself.
  expect(bookedWindow([day, { ...last, endTime: '18:00' }]).endDate).toEqual(at(2030, 5, 2, 18));
  // With no times anywhere, only the days are given.
  expect(bookedWindow([last])).toEqual({ startDate: at(2030, 5, 2), endDate: at(2030, 5, 2) });
  expect(bookedWindow([])).toEqual({});
});

test.each([
  ['2026-06-01', '2026-06-01', 'Jun 1'],
  ['2026-06-01', '2026-06-05', 'Jun 1 – 5'],
  ['2026-06-28', '2026-07-02', 'Jun 28 – Jul 2'],
  ['', '', ''],
])('the days from "%s" to "%s" are written as "%s"', (start, end, written) => {
  expect(formatDateRange(start, end)).toBe(written);
});
