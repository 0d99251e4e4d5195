/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Text } from 'react-native';

import * as queries from '@/api/shifts/queries';
import { ShiftNudgeProvider } from '@/contexts/shifts/ShiftNudgeProvider';
import { ShiftProvider } from '@/contexts/shifts/ShiftProvider';
import { endQuestions } from '@/services/waitingQuestions';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { renderInApp } from '@/testing/render';
import { MAYA } from '@/testing/people';
import { press } from '@/testing/press';

import { ShiftNudgeOverlay } from './ShiftNudgeOverlay';

const FIX = { latitude: 40.5, longitude: -74 };

const mockShowAlert = jest.fn();
jest.mock('@/contexts/session/AuthProvider', () => ({
  useAuth: () => ({ user: { userId: '1700000000000x000000000000000001' } }),
}));
jest.mock('@/contexts/session/SessionLockProvider', () => ({
  useSessionLock: () => ({ isLocked: false }),
}));
jest.mock('@/services/location/requiredLocation', () => ({ getRequiredLocation: async () => FIX }));
// The wrapper reads `mockShowAlert` only when an alert is shown. Jest moves this call above the
// imports, so handing over the mock directly could read the constant before it has its value.
jest.mock('@/services/alert', () => ({ showAlert: (...alert: unknown[]) => mockShowAlert(...alert) }));

const service = backend.serviceClient();

beforeAll(() => {
  jest.spyOn(console, 'log').mockImplementation();
  return signIn('maya@sentrova.test');
});
// Each test starts without alerts, timesheets or shifts. `readShift` relies on this, as it expects
// a single row in the table.
beforeEach(async () => {
  mockShowAlert.mockClear();
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
});

/**
 * Adds a shift that gets the reminder as it stands: checked in nine hours ago, ended one hour ago,
 * reminded half an hour ago. `fields` is spread last, so a test names only what differs.
 */
async function addShift(fields: Record<string, unknown> = {}): Promise<void> {
  const row = {
    bubble_id: 'a',
    provider: MAYA,
    status: 'In Progress',
    shift_start_date: inHours(-9),
    shift_end_date: inHours(-1),
    clock_in: inHours(-9),
    last_nudged_at: inHours(-0.5),
  };
  await service
    .from('shifts')
    .insert({ ...row, ...fields })
    .throwOnError();
}

/**
 * `single` fails unless there is exactly one row, so this suits only tests that have added one
 * shift.
 */
async function readShift() {
  return (await service.from('shifts').select().single().throwOnError()).data;
}

const start = () =>
  renderInApp(
    <ShiftNudgeProvider>
      <ShiftProvider>
        <Text>Dashboard</Text>
        <ShiftNudgeOverlay />
      </ShiftProvider>
    </ShiftNudgeProvider>,
  );
/**
 * `queryByText` gives null where `getByText` would throw, so this can also tell that the reminder
 * is absent.
 */
const isAsked = () => screen.queryByText("You're Still Clocked In") !== null;
const isGone = () => waitFor(() => expect(isAsked()).toBe(false));

test('who works on sends their position, and is left alone until the next reminder', async () => {
  await addShift();
  await start();
  // The default shift ended one hour ago, which is what the badge counts from, not from the
  // reminder half an hour ago.
  await screen.findByText('1h ago');
  press("I'm Still Working");
  await isGone();
  expect(mockShowAlert).toHaveBeenCalledWith(
    "You're still on the clock",
    expect.any(String),
    expect.anything(),
  );
  // The alert shows only what the app believes; the row proves that the extension was stored.
  expect((await readShift()).last_extended_at).not.toBeNull();
});

test('whose next shift has begun can’t go on with the last one, and enters when they finished it', async () => {
  // Gives a local clock time on the day before. On the first of a month the day becomes 0, which
  // `setDate` turns into the last day of the previous month.
  const yesterdayAt = (hour: number, minute = 0) => {
    const time = new Date();
    time.setDate(time.getDate() - 1);
    time.setHours(hour, minute, 0, 0);
    return time.toISOString();
  };
  const times = {
    shift_start_date: yesterdayAt(6),
    clock_in: yesterdayAt(6),
    shift_end_date: yesterdayAt(12),
  };
  await addShift({ ...times, last_nudged_at: yesterdayAt(12, 30) });
  // This shift began 12 minutes ago (0.2 hours) and has neither a check-in nor a reminder, so the
  // overlay can only be about the older one.
  const next = { shift_start_date: inHours(-0.2), shift_end_date: inHours(8), status: 'Assigned' };
  await addShift({ bubble_id: 'next', ...next, clock_in: null, last_nudged_at: null });
  await start();
  await screen.findByText("You're Still Clocked In");
  press("I'm Still Working");
  const told = expect.stringMatching(/^Your shift on .+ is still open\. First tap "Check Out" and enter/);
  await waitFor(() => expect(mockShowAlert).toHaveBeenCalledWith('Error', told));

  press('Check Out');
  press(/^When did you finish\?/);
  press('Confirm');
  // 14:00 is later than the reminder at 12:30. It can be entered only because the refusal above
  // has moved the limit up to the present.
  press('Hour 14');
  press('Confirm');
  // The button is busy while a request runs or the shift is still loading, so the query waits
  // until it can be pressed.
  fireEvent.press(await screen.findByRole('button', { name: /^Confirm Check Out at/, busy: false }));
  await isGone();
  const { data } = await service
    .from('shifts')
    .select('clock_out')
    .eq('bubble_id', 'a')
    .single()
    .throwOnError();
  expect(new Date(data!.clock_out).toISOString()).toBe(yesterdayAt(14));
});

test('who hasn’t said yet whether they are there at all is reminded once they have', async () => {
  await addShift();
  // This shift was checked out nine hours ago, just when the other one began. That moment is the
  // boundary in the pending row below.
  await addShift({ bubble_id: 'last', clock_out: inHours(-9), status: 'Completed' });
  // The pending row refers to the user by `id`, while the shifts name them by `bubble_user_id`, so
  // the one is looked up from the other.
  const { data: me } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  await service
    .from('shift_rollover_pending')
    .insert({ user_id: me!.id, prev_shift_id: 'last', next_shift_id: 'a', boundary_at: inHours(-9) })
    .throwOnError();
  await start();
  // Nothing signals that a reminder stays away, so the test allows a second in which it could
  // wrongly appear.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(isAsked()).toBe(false);
  await service
    .from('shift_rollover_pending')
    .update({ status: 'confirmed' })
    .eq('next_shift_id', 'a')
    .throwOnError();
  // The app isn't started again in between, so the mounted providers must notice the confirmation
  // themselves.
  await screen.findByText("You're Still Clocked In");
});

test('who has finished checks out at the time they give, in a second try if need be', async () => {
  await addShift();
  await start();
  await screen.findByText('1h ago');
  press('Check Out');
  // Set before the press, so that the request which enters the finish is refused. Its message must
  // reach the alert in place of the general "Could not check out."
  await backend.fault({ kind: 'refuse', path: 'timesheet_enter_off_time', body: { message: 'Not now' } });
  press(/^Confirm Check Out at/);
  await waitFor(() => expect(mockShowAlert).toHaveBeenCalledWith('Check-Out Failed', 'Not now'));
  // The first step of the check-out has ended the shift. Its hours are still open, so the overlay must stay.
  expect((await readShift()).clock_out).not.toBeNull();
  // Leaves a second in which the overlay could wrongly close because the shift already has a
  // `clock_out`.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  fireEvent.press(await screen.findByRole('button', { name: /^Confirm Check Out at/, busy: false }));
  await isGone();

  const { clock_out, shift_end_date } = await readShift();
  // No time was picked, so the finish is the default, which is the scheduled end of the shift.
  expect(clock_out).toBe(shift_end_date);
  const { data } = await service.from('timesheets').select('time_end').not('time_end', 'is', null);
  expect(data).toContainEqual({ time_end: shift_end_date });
});

test.each<[string, Record<string, string | null>, string]>([
  [
    'a reviewer ends the hours',
    { clock_out: inHours(-2), status: 'Completed' },
    'Your hours already ended at',
  ],
  ['a scheduler takes back the check-in', { clock_in: null, status: 'Assigned' }, 'You are not clocked in'],
])('who checks out just after %s is told so, and asked no more', async (_, changes, told) => {
  await addShift();
  const { id: source_shift, clock_in } = await readShift();
  await start();
  await screen.findByText('1h ago');
  press('Check Out');
  // The first case has a `clock_out`, so its hours end two hours ago and are "Pending". The second
  // has none, so `end` is null and its hours are "Discarded".
  const end = changes.clock_out ?? null;
  const hours = { type: 'shift', contractor: MAYA, source_shift, time_start: clock_in, time_end: end };
  const status = end ? 'Pending' : 'Discarded';
  await service
    .from('timesheets')
    .insert({ ...hours, status })
    .throwOnError();
  // The shift changes on the server while Maya's phone still shows the reminder.
  const confirm = screen.getByRole('button', { name: /^Confirm Check Out at/ });
  await service.from('shifts').update(changes).eq('bubble_id', 'a').throwOnError();
  // Presses the button found before the update, without a wait in which the phone could learn of
  // the change first.
  fireEvent.press(confirm);
  await waitFor(() =>
    expect(mockShowAlert).toHaveBeenCalledWith('Check-Out Failed', expect.stringContaining(told)),
  );
  await isGone();
  // The reminder must also stay away, so the test looks again after a second in which later reads
  // could bring it back.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(isAsked()).toBe(false);
});

test.each([
  'whose shifts this phone could not load is asked about a call before they check out',
  'so is whoever signs in next',
])('%s', async () => {
  // The same steps run twice, and the second run must ask again although the first one was
  // answered. Clearing the storage drops what the first run kept there.
  endQuestions();
  await AsyncStorage.clear();
  await addShift();
  // With both reads failing, the app has no shift from which to tell whether the unit is on a
  // call, so it has to ask. `mockRejectedValue` holds for repeated calls too, so another try
  // doesn't help.
  const reads = [jest.spyOn(queries, 'getFirstShifts'), jest.spyOn(queries, 'getMyShifts')];
  reads.forEach((read) => read.mockRejectedValue(new Error('No answer')));
  await start();
  await screen.findByText('1h ago');
  press('Check Out');
  fireEvent.press(await screen.findByRole('button', { name: /^Confirm Check Out at/, busy: false }));
  await waitFor(() => expect(mockShowAlert).toHaveBeenCalled());
  // The arguments are title, message and buttons; the gap skips the message.
  const [title, , buttons] = mockShowAlert.mock.lastCall;
  expect(title).toBe('Is your unit on a call?');
  // The question must come before the check-out: as long as it is open, nothing may be stored.
  expect((await readShift()).clock_out).toBeNull();
  // The mocked alert draws no buttons, so the test answers by calling `onPress` itself.
  await act(() => buttons.find(({ text }: { text: string }) => text === 'Check out anyway').onPress());
  await isGone();
  expect((await readShift()).clock_out).not.toBeNull();
  // The spies sit on the shared module and would go on failing in the tests below.
  reads.forEach((read) => read.mockRestore());
});

// Each case changes one field of a shift that would otherwise get the reminder, so that field
// alone decides. For example, an extension 0.2 hours ago is newer than the reminder 0.5 hours ago
// and settles it.
test.each<[string, Record<string, unknown>]>([
  ['has not ended', { shift_end_date: inHours(1) }],
  ['was extended since', { last_extended_at: inHours(-0.2) }],
  ['is checked out', { clock_out: inHours(-1) }],
  ['got no reminder yet', { last_nudged_at: null }],
])('nobody is asked about a shift that %s', async (_, fields) => {
  await addShift(fields);
  await start();
  await new Promise((resolve) => setTimeout(resolve, 200));
  // Without this, the next check would also pass if the app had rendered nothing at all.
  screen.getByText('Dashboard');
  expect(isAsked()).toBe(false);
});
