/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, renderHook, waitFor } from '@testing-library/react-native';

import type { AlertButton } from '@/services/alertQueue';
import { drafts } from '@/services/unsent/drafts';
import { phoneClock } from '@/services/serverClock';
import { clearDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA } from '@/testing/people';
import { hushConsole } from '@/testing/hushConsole';

import { ShiftProvider, useShift } from './ShiftProvider';
import { useShiftActions } from './useShiftActions';

/**
 * Jest moves the `jest.mock` calls above the imports and lets their factories refer to outer
 * variables whose names begin with "mock". The factories read these variables inside functions, so
 * a test can still change them while a step is running.
 */
const MINUTE = 60_000;
const FIX = { latitude: 40.5, longitude: -74 };
/**
 * `take` hands this to whichever step it runs, but it means something to `setOut` alone.
 * `checkOut` looks for `isSure` in it, finds none and so still asks. With `arrivalReminder` off,
 * setting out registers no arrival fence.
 */
const CHOICE = { etaMinutes: 20, shareEta: true, arrivalReminder: false };

const mockNavigate = jest.fn();
const mockAlerts: string[] = [];
const mockMessages: string[] = [];
/**
 * What `navigation.isFocused()` answers. It isn't reset before each test, so a test that sets it
 * to false must set it back.
 */
let mockIsOnPage = true;
/**
 * The text of the button to press in each alert that comes. With null, or a text that no button
 * has, nothing is pressed.
 */
let mockAnswer: string | null = null;
/**
 * Runs while an alert is open: after its title is recorded and before a button is pressed. What
 * changes here has therefore happened before the provider's answer.
 */
let mockWhileReading = () => {};
jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual('@react-navigation/native'),
  useNavigation: () => ({ navigate: mockNavigate, isFocused: () => mockIsOnPage }),
}));
jest.mock('../session/AuthProvider', () => ({
  useAuth: () => ({ isLoading: false, user: mockUser }),
}));
const mockUser = { userId: MAYA, token: '' };
/**
 * Runs before the position is handed over, so a test can let something happen while the phone is
 * still locating.
 */
let mockWhileLocating: () => Promise<unknown> = async () => undefined;
jest.mock('@/services/location/requiredLocation', () => ({
  getRequiredLocation: () => mockWhileLocating().then(() => FIX),
}));
jest.mock('@/services/alert', () => ({
  showAlert(title: string, message: string, buttons: AlertButton[] = []) {
    mockAlerts.push(title);
    mockMessages.push(message);
    mockWhileReading();
    buttons.find(({ text }) => text === mockAnswer)?.onPress?.();
  },
}));

let mockCountCharts: () => Promise<number>;
jest.mock('@/api/charts/openCharts', () => ({ myOpenCharts: () => ({ load: () => mockCountCharts() }) }));
/**
 * Read anew at each call of the reader, not when the hook renders. A call that is set halfway
 * through a check-out is thus seen by the next `mayLeave`.
 */
let mockCall: object | null = null;
jest.mock('../crew/ActiveAssignmentProvider', () => ({ useReadCall: () => async () => mockCall }));

const service = backend.serviceClient();
/**
 * An ISO time relative to now; negative minutes lie in the past. In the tables of `test.each` it
 * is worked out when the tests are collected, a little before `open` works out the shift's own
 * times.
 */
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * MINUTE).toISOString();

// Maya is signed in once for all tests. A test that signs in somebody else must sign her in again
// at its end.
beforeAll(() => {
  hushConsole();
  return signIn('maya@sentrova.test');
});
// `mockMessages` isn't emptied, so tests look at its last entry. Deleting the shifts matters for
// more than the active shift: the first test reads the table with `single()`, which fails if there
// is more than one row.
beforeEach(async () => {
  mockNavigate.mockClear();
  mockAlerts.length = 0;
  mockAnswer = null;
  await AsyncStorage.clear();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
});
// Faults with `times: null` would otherwise go on into the next test.
afterEach(() => backend.liftFaults());

/**
 * Gives each shift an id of its own. `useMayLeave` remembers a "yes" for minutes under a key with
 * the shift's id, so a repeated id could let an earlier answer silence a question that a later
 * test expects.
 */
let made = 0;
/** Opens a shift of Maya's, on its card or its page. `startsIn` and `length` are in minutes. */
async function open(
  place: 'card' | 'page',
  {
    startsIn = 0,
    length = 480,
    countCharts = async () => 0,
    openCharts,
    call = null,
    ...fields
  }: Record<string, unknown> & {
    startsIn?: number;
    length?: number;
    openCharts?: number;
    countCharts?: () => Promise<number>;
    call?: object | null;
  } = {},
) {
  // Both must be set before a step runs, since `mayLeave` reads the charts and the call again each
  // time.
  mockCountCharts = countCharts;
  mockCall = call;
  const { data: event } = await service.from('events').select('bubble_id').limit(1).single().throwOnError();
  const times = { shift_start_date: inMinutes(startsIn), shift_end_date: inMinutes(startsIn + length) };
  const row = { bubble_id: `shift ${++made}`, provider: MAYA, status: 'Assigned', event: event.bubble_id };
  // The fields come last, so they may replace the defaults, such as the event, or add columns like
  // `clock_in`.
  Object.assign(row, times, fields);
  await service.from('shifts').insert(row).throwOnError();
  // Both hooks run under one provider. After a step changes the active shift, the actions are
  // rendered again with it, so the next step starts from the new status.
  const hook = renderHook(
    () => {
      const { activeShift } = useShift();
      return {
        shift: activeShift,
        actions: useShiftActions(activeShift, place, openCharts),
      };
    },
    { wrapper: ShiftProvider },
  );
  // Until the shift has loaded, the actions hold null and would return at once without doing
  // anything.
  await waitFor(() => expect(hook.result.current.shift?.shiftId).toBe(row.bubble_id));
  return {
    shift: () => hook.result.current.shift,
    /** Takes a step. Returns the titles of the alerts that came, and the screens that opened. */
    async take(step: 'checkIn' | 'checkOut' | 'undoCheckIn' | 'setOut', answer: string | null = null) {
      mockAnswer = answer;
      mockAlerts.length = 0;
      await act(() => hook.result.current.actions[step](CHOICE));
      // The alerts are listed before the screens, whatever the order in which they came.
      // `splice(0)` also empties the recorded calls, so the next step reports its own screens
      // alone.
      return [...mockAlerts, ...mockNavigate.mock.calls.splice(0).map(([route]) => route)];
    },
  };
}

// The steps build on each other. The card checks in without a question and opens the event page.
// "Cancel" leaves the check-in as it was, and after the undo the same shift can be checked in
// again.
test('from the card: on the way, checked in, taken back, checked out, each shown at once', async () => {
  const { shift, take } = await open('card');
  expect(await take('setOut')).toEqual([]);
  expect(shift()).toMatchObject({ status: 'in_route', etaMinutes: 20 });
  expect(await take('checkIn')).toEqual(['EventPage']);
  expect(shift()).toMatchObject({ status: 'checked_in', timesheetId: expect.any(String) });
  expect(await take('undoCheckIn', 'Cancel')).toEqual(['Undo Check-In']);
  expect(shift()?.status).toBe('checked_in');
  await take('undoCheckIn', 'Undo Check-In');
  expect(shift()).toMatchObject({ status: 'not_checked_in', clockInTime: undefined, eta: undefined });
  await take('checkIn');
  expect(await take('checkOut', 'Check Out')).toEqual(['Check Out']);
  // The phone shows the check-out at once, so the row on the server is waited for rather than read
  // a single time.
  await waitFor(async () => {
    const { data } = await service.from('shifts').select('status').single();
    expect(data?.status).toBe('Completed');
  });
});

// Each row holds a name, how the shift is opened, the step, the button to press, and the titles
// and screens expected. Begun 60 minutes ago, a length of 120 leaves an hour to go, so the page
// asks for a reason. A length of 55 ended five minutes ago, beyond the page's leeway of one
// minute. With 65 the end is still five minutes off, so the card asks first, and the missed
// check-out opens because the server answers `nudge_active`.
test.each<[string, Parameters<typeof open>, 'checkIn' | 'checkOut', string | null, string[]]>([
  ['late', ['card', { startsIn: -6.5 }], 'checkIn', null, ['OffScheduleReason']],
  ['early', ['card', { startsIn: 42 }], 'checkIn', null, ['EarlyCheckInReason']],
  ['hours early', ['page', { startsIn: 121 }], 'checkIn', 'Check In', ['Check-in not open yet']],
  ['in time, but not meant', ['page', {}], 'checkIn', 'Cancel', ['Check In']],
  [
    'with patients left',
    ['page', { countCharts: async () => 2, clock_in: inMinutes(-60), startsIn: -60 }],
    'checkOut',
    'Keep working',
    ['You have open charts'],
  ],
  [
    'with patients that nobody can count now',
    [
      'page',
      {
        openCharts: 1,
        // When the count fails, `mayLeave` falls back on the last known number, here the 1 from
        // `openCharts`, and still asks.
        countCharts: () => Promise.reject(new Error()),
        clock_in: inMinutes(-60),
        startsIn: -60,
      },
    ],
    'checkOut',
    'Keep working',
    ['You have open charts'],
  ],
  [
    'with a patient, whom dispatch must hear of',
    ['card', { call: { id: 'call', incidentNum: 7 }, clock_in: inMinutes(-60), startsIn: -60 }],
    'checkOut',
    'Keep working',
    ['Your unit is on a call'],
  ],
  [
    'before the wrap-up',
    ['card', { requires_wrap_up: true, clock_in: inMinutes(-60), startsIn: -60 }],
    'checkOut',
    null,
    ['ShiftWrapUp'],
  ],
  [
    'an hour early',
    ['page', { clock_in: inMinutes(-60), startsIn: -60, length: 120 }],
    'checkOut',
    null,
    ['OffScheduleReason'],
  ],
  [
    'after the end',
    ['page', { clock_in: inMinutes(-60), startsIn: -60, length: 55 }],
    'checkOut',
    null,
    ['MissedCheckOut'],
  ],
  [
    'after a reminder',
    ['card', { clock_in: inMinutes(-60), startsIn: -60, length: 65, last_nudged_at: inMinutes(-1) }],
    'checkOut',
    'Check Out',
    ['Check Out', 'MissedCheckOut'],
  ],
])('%s', async (_, opening, step, answer, expected) => {
  const { take } = await open(...opening);
  expect(await take(step, answer)).toEqual(expected);
});

test('whoever still has equipment is asked before they go home with it, if that can be told', async () => {
  await service.from('events').upsert({ bubble_id: 'fair' }, { onConflict: 'bubble_id' }).throwOnError();
  const held = { event_id: 'fair', provider_id: MAYA, issued_by: MAYA, narcotics_kit: true };
  await service.from('crew_turnouts').insert(held).throwOnError();
  // The wrap-up ends the check-out early, by opening its screen. So the steps below need no
  // position and leave the shift running for the next one.
  const atWork = { event: 'fair', clock_in: inMinutes(-60), startsIn: -60, requires_wrap_up: true };
  const { take } = await open('card', atWork);
  // Loses an answer on the way back. The equipment is asked for again, so the question still
  // comes.
  loseAnswer('rpc/get_my_equipment');
  expect(await take('checkOut', 'Keep working')).toEqual(['You still have equipment']);
  // A "Keep working" isn't remembered, so the same question comes again. The "yes" lets `mayLeave`
  // go through its checks once more without repeating it, and the wrap-up opens.
  expect(await take('checkOut', 'Check out anyway')).toEqual(['You still have equipment', 'ShiftWrapUp']);
  // If the equipment can't be read, nothing is asked about it, and the provider can still leave.
  await backend.fault({ kind: 'fail', path: 'get_my_equipment', times: null });
  expect(await take('checkOut')).toEqual(['ShiftWrapUp']);
});

test('whoever has entered a patient without a chart, or kept something for one, is asked about it', async () => {
  const wizard = {
    chartId: 'kept',
    startedAt: inMinutes(-5),
    data: { firstName: 'Elena', lastName: 'Rivera' },
  };
  await drafts.keep('intake-fair:kept', JSON.stringify(wizard));
  const { take } = await open('card', { clock_in: inMinutes(-60), startsIn: -60, requires_wrap_up: true });
  // The refusal ends the check-out at this question. The name in its message comes from the draft
  // kept on the phone.
  expect(await take('checkOut', 'Keep working')).toEqual(['1 patient without a chart']);
  expect(mockMessages.at(-1)).toMatch(/^Elena Rivera\n/);
  const kept = ['field-chart:call:kim', 'chart:bo:demographics:new', 'chart:bo:signature:patient'];
  // Four more drafts are kept, yet the question below speaks of 2 charts: it counts charts, not
  // drafts. The patients come first, and the charts are asked about only after a "yes" to them.
  for (const key of [...kept, 'chart:eli:disposition:ELOPED']) await drafts.keep(key, '{}');
  expect(await take('checkOut', 'Check out anyway')).toEqual([
    '1 patient without a chart',
    '2 charts not updated',
    'ShiftWrapUp',
  ]);
});

test('whoever checks out later than a reviewer has ended their hours is told when that was', async () => {
  const { shift, take } = await open('card', { clock_in: inMinutes(-60), startsIn: -60, length: 65 });
  const ended = { clock_out: inMinutes(-20), status: 'Completed' };
  // Changed on the server after the phone has loaded the shift. The check-out then succeeds with
  // hours that ended 20 minutes ago, and the card shows an alert for a success only when there is
  // such an end to tell.
  await service.from('shifts').update(ended).eq('bubble_id', shift()!.shiftId).throwOnError();
  expect(await take('checkOut', 'Check Out')).toEqual(['Check Out', 'Checked Out']);
  expect(mockMessages.at(-1)).toMatch(/^Your hours ended at \d\d:\d\d/);
});

test('a check-out that never arrived isn’t told as done because the server took them into the next shift', async () => {
  const { shift, take } = await open('card', { clock_in: inMinutes(-60), startsIn: -60, length: 65 });
  const { shiftId } = shift()!;
  const { data: me } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  // Sets up what the server leaves behind when it moves somebody into their next shift: that shift
  // is running, the earlier one has ended, and a pending row links the two.
  const next = { bubble_id: 'next', provider: MAYA, status: 'In Progress', clock_in: inMinutes(0) };
  await service.from('shifts').insert(next).throwOnError();
  const ended = { clock_out: inMinutes(0), status: 'Completed' };
  await service.from('shifts').update(ended).eq('bubble_id', shiftId).throwOnError();
  await service
    .from('shift_rollover_pending')
    .insert({ user_id: me!.id, prev_shift_id: shiftId, next_shift_id: 'next', boundary_at: inMinutes(0) })
    .throwOnError();
  // Each attempt fails, also those sent again. The earlier shift already looks ended on the
  // server, but that end isn't the provider's own check-out, so they must see an error.
  await backend.fault({ kind: 'fail', path: 'shift-check-out', status: 502, body: {}, times: null });
  expect(await take('checkOut', 'Check Out')).toEqual(['Check Out', 'Error']);
  await backend.liftFaults();
  expect(await take('checkOut', 'Check Out')).toEqual(['Check Out']);
  const { data } = await service.from('shifts').select('clock_in').eq('bubble_id', 'next').single();
  // The check-out that arrives also takes back the start of the next shift.
  expect(data).toEqual({ clock_in: null });
});

test('whoever leaves the page before they have confirmed is asked nothing more', async () => {
  // The provider leaves while the charts are being counted. `hasLeft` is looked at right after
  // that, so the one open chart leads to no question.
  const countCharts = async () => {
    mockIsOnPage = false;
    return 1;
  };
  const leaving = await open('page', { countCharts, clock_in: inMinutes(-60), startsIn: -60 });
  expect(await leaving.take('checkOut')).toEqual([]);
  // Removes the first shift, so that the one opened next becomes the active shift. The page is
  // still out of focus for it.
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  const early = await open('page', { clock_in: inMinutes(-60), startsIn: -60, length: 120 });
  expect(await early.take('checkOut')).toEqual([]);
  mockIsOnPage = true;
});

test('a call that comes after the last question is told before they are checked out', async () => {
  const { shift, take } = await open('card', { clock_in: inMinutes(-60), startsIn: -60 });
  // The call comes after "Check Out" was pressed, while the phone is locating. The answer changes
  // with it, since the second question has other buttons. The check-out asks `mayLeave` again once
  // it has the position, and the refusal keeps the shift checked in.
  mockWhileLocating = async () => {
    mockCall = { id: 'late call', incidentNum: 8 };
    mockAnswer = 'Keep working';
  };
  expect(await take('checkOut', 'Check Out')).toEqual(['Check Out', 'Your unit is on a call']);
  mockWhileLocating = async () => undefined;
  expect(shift()?.status).toBe('checked_in');
});

test('nor is one missed that comes while they read a question, also if a link has opened beneath it', async () => {
  const early = { clock_in: inMinutes(-60), startsIn: -60, length: 120 };
  const { take } = await open('page', { ...early, countCharts: async () => 1 });
  // The first round finds one chart and no call. While that question is open, the call comes and
  // the page loses focus. As a question was answered, `mayLeave` checks again, now without
  // `hasLeft`, and finds the call. A third round has nothing new to ask. `checkOut` then notes
  // that the page was already out of focus, so it doesn't take this for leaving and opens the
  // reason screen.
  mockWhileReading = () => {
    mockCall = { id: 'call meanwhile', incidentNum: 9 };
    mockIsOnPage = false;
  };
  expect(await take('checkOut', 'Check out anyway')).toEqual([
    'You have open charts',
    'Your unit is on a call',
    'OffScheduleReason',
  ]);
  mockWhileReading = () => {};
  mockIsOnPage = true;
});

test('the next person on the phone sees nothing of a check-out that is still locating', async () => {
  const { take } = await open('page', { clock_in: inMinutes(-60), startsIn: -60, length: 65 });
  // The position arrives when somebody else is signed in. `runBusy` drops it, so neither an alert
  // nor a screen follows the question.
  mockWhileLocating = () => {
    clearDataClient();
    return signIn('owen@sentrova.test');
  };
  expect(await take('checkOut', 'Check Out')).toEqual(['Check Out']);
  mockWhileLocating = async () => undefined;
  clearDataClient();
  await signIn('maya@sentrova.test');
});

test('after hours of work, undoing offers the check-out in their place', async () => {
  const { shift, take } = await open('card', { clock_in: inMinutes(-330), startsIn: -330, length: 480 });
  // "Check Out" is pressed in the undo question itself, so the check-out doesn't ask again: its
  // own title is missing from the list. 330 minutes make the 5h 30m in the message.
  expect(await take('undoCheckIn', 'Check Out')).toEqual(['Undo Check-In']);
  expect(mockMessages.at(-1)).toContain('It also deletes the 5h 30m you have worked so far.');
  expect(shift()?.status).toBe('checked_out');
});

test('on a phone whose clock is ahead, a check-in of just now is no work that would be lost', async () => {
  const { shift, take } = await open('card', { clock_in: inMinutes(-1) });
  // Keeps the real function, since the replacement would otherwise call itself. By the phone's
  // clock the check-in was 181 minutes ago, far over the half hour that counts as work. With the
  // 180 minutes taken off, one is left.
  const now = Date.now;
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + 180 * MINUTE);
  phoneClock.change({ minutesAhead: 180 });
  await take('undoCheckIn', 'Undo Check-In');
  clock.mockRestore();
  phoneClock.change({ minutesAhead: 0 });
  expect(mockMessages.at(-1)).not.toContain('It also deletes');
  expect(shift()?.status).toBe('not_checked_in');
});

test('undoing a check-in that took over running hours costs nobody their pay', async () => {
  const { shift, take } = await open('card');
  const { data: person } = await service
    .from('chat_users')
    .select('auth_user_id')
    .eq('bubble_user_id', MAYA)
    .single();
  // Hours that began four hours ago without a shift. The check-in takes them over, and they run on
  // after the undo, so the message mustn't say that they are deleted.
  const begun = { type: 'shift', status: 'In Progress', time_start: inMinutes(-240) };
  await service
    .from('timesheets')
    .insert({ ...begun, contractor: person!.auth_user_id })
    .throwOnError();
  await take('checkIn');
  await take('undoCheckIn', 'Undo Check-In');
  expect(mockMessages.at(-1)).not.toContain('It also deletes');
  expect(shift()?.status).toBe('not_checked_in');
  // `beforeEach` deletes the shifts but not the timesheets, so these hours must be removed here.
  await service.from('timesheets').delete().is('source_shift', null).throwOnError();
});

// Each row names the step, the server function whose answer is lost, the shift's fields, what is
// shown, and the status afterward. For the undo and the check-out, the title of the question is
// also the text of the button, so the first entry doubles as the answer.
test.each([
  ['setOut', 'shift-en-route', {}, [], 'in_route'],
  ['checkIn', 'shift-check-in', { startsIn: 60 }, ['EarlyCheckInReason'], 'not_checked_in'],
  ['undoCheckIn', 'shift-undo-check-in', { clock_in: inMinutes(-1) }, ['Undo Check-In'], 'not_checked_in'],
  [
    'checkOut',
    'shift-check-out',
    { clock_in: inMinutes(-60), startsIn: -60, length: 90 },
    ['Check Out'],
    'checked_out',
  ],
] as const)('%s is no failure when only its answer got lost', async (step, name, fields, asked, status) => {
  const { shift, take } = await open('card', fields);
  loseAnswer(name);
  expect(await take(step, asked[0])).toEqual(asked);
  expect(shift()?.status).toBe(status);
});

test('nobody checks in for whoever signed out before the answer came', async () => {
  const { take } = await open('card');
  // The real function is kept, so the request does reach the server before its answer is lost and
  // the user changes.
  const send = global.fetch;
  let sent = 0;
  const line = jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (!String(input).includes('/shift-check-in')) return answer;
    sent++;
    clearDataClient();
    // Sofia may read all shifts.
    await signIn('sofia@sentrova.test');
    throw new TypeError('Network request failed');
  });
  expect(await take('checkIn')).toEqual([]);
  // Leaves time for a request that might be sent again. A count of 1 shows that nothing was sent
  // in the name of the next user.
  await act(() => new Promise((done) => setTimeout(done, 300)));
  line.mockRestore();
  expect(sent).toBe(1);
  clearDataClient();
  await signIn('maya@sentrova.test');
});

test('without a network the provider is told so, and a second try checks them in', async () => {
  const { shift, take } = await open('page');
  // The fault ends by itself after three requests, so the second try gets through without
  // `liftFaults`.
  await backend.fault({ kind: 'fail', path: 'shift-check-in', status: 502, body: {}, times: 3 });
  expect(await take('checkIn', 'Check In')).toEqual(['Check In', 'Check-In Failed']);
  expect(shift()?.status).toBe('not_checked_in');
  expect(await take('checkIn', 'Check In')).toEqual(['Check In']);
  expect(shift()?.status).toBe('checked_in');
});
