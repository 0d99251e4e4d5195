/** @jest-environment ./src/testing/withBackend.ts */
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { normalizePrefs } from '@/api/notifications/preferences';
import type { AlertButton } from '@/services/alertQueue';
import { showAlert } from '@/services/alert';
import { backend, signIn } from '@/testing/backend';
import { renderInApp } from '@/testing/render';

import { NotificationsSection } from './NotificationsSection';

// With alerts mocked, a test can read the title and buttons from the recorded call and press a
// button itself.
jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));
const Stack = createNativeStackNavigator();
const alert = jest.mocked(showAlert);
/**
 * Reads the stored rows directly, so the tests compare what the database holds with what the
 * screen shows.
 */
const service = backend.serviceClient();

beforeEach(() => {
  // Drops the calls of the test before, so that `answer` can't press a button of an old alert.
  alert.mockClear();
  jest.spyOn(console, 'log').mockImplementation();
});

/**
 * Signing in comes first because the section needs the account's id. This doesn't wait for the
 * settings to load, which a test with a failing server relies on.
 */
async function render(name: string, userLevel: number) {
  const userId = await signIn(`${name}@sentrova.test`);
  await renderInApp(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="Settings">
          {() => <NotificationsSection userId={userId} userLevel={userLevel} />}
        </Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
  return userId;
}

/**
 * "Open Shifts" shows only once the settings are loaded, so after this a test can press rows right
 * away.
 */
async function open(name: string, userLevel: number) {
  const userId = await render(name, userLevel);
  await screen.findByText('Open Shifts');
  return userId;
}

async function stored(userId: string) {
  const { data } = await service
    .from('users')
    .select('notification_prefs')
    .eq('auth_user_id', userId)
    .single();
  return data!.notification_prefs;
}

/**
 * Presses a button of the latest alert by its text. The buttons are the alert's third argument,
 * after title and explanation. A text that isn't among them makes the test fail here.
 */
const answer = (text: string) => {
  const [, , buttons] = alert.mock.lastCall as [string, string, AlertButton[]];
  act(() => void buttons.find((button) => button.text === text)!.onPress?.());
};
/**
 * Gives the titles on screen out of those that depend on the user's level or visibility. The order
 * is that of this array, not that of the screen.
 */
const rows = () =>
  ['Daily Briefing', 'Voicemail', 'Call-Out Detection Alerts', 'Mute SMS Reminders', 'Quiet Hours'].filter(
    (title) => screen.queryByText(title),
  );

test('a choice shows at once, is stored alone, and goes back if the server refuses', async () => {
  const maya = await open('maya', 2);
  // Level 2 lies below the lowest limit, 3 for quiet hours, so none of the optional rows may show.
  expect(rows()).toEqual([]);
  fireEvent.press(screen.getByText('Open Shifts'));
  answer('Hourly Digest');
  // Checked without waiting, because the choice has to show before the server has answered.
  expect(screen.getByText('Hourly Digest')).toBeOnTheScreen();
  // Changes the preferences on another phone after this one has read them.
  const elsewhere = { channels: { declined: { push: false }, assigned: { email: false } } };
  const otherPhone = await backend.signedIn('maya@sentrova.test');
  // `throwOnError` stops the test here if this write fails. Otherwise the later check would fail
  // for a reason that is hard to see.
  await otherPhone.rpc('update_my_notification_prefs', { p_prefs: elsewhere }).throwOnError();
  fireEvent.press(screen.getByRole('button', { name: 'Email off for Bid declined' }));
  expect(screen.getByRole('button', { name: 'Email on for Bid declined' })).toBeOnTheScreen();
  // Push stays false from the other phone beside this phone's email true. Had the app sent all of
  // its preferences, its older push value would have overwritten the other phone's.
  await waitFor(async () =>
    expect(await stored(maya)).toEqual({
      open_shift_alerts: 'hourly_digest',
      channels: { declined: { push: false, email: true }, assigned: { email: false } },
    }),
  );

  await backend.fault({ kind: 'refuse', path: 'update_my_notification_prefs', body: { message: 'Not now' } });
  const feedback = screen.getByRole('switch', { name: 'Event Feedback Reminders' });
  fireEvent.press(feedback);
  // The switch goes off at once and comes back on after the refusal, so both the early change and
  // its undoing are covered.
  expect(feedback).not.toBeChecked();
  await waitFor(() => expect(feedback).toBeChecked());
  expect(alert).toHaveBeenLastCalledWith('Error', 'Failed to update notification prefs: Not now');
});

test('nothing can be chosen before the choices so far are known', async () => {
  // With `times: null` the refusal lasts until `liftFaults`, so the settings can't load before
  // "Try again" is pressed.
  await backend.fault({ kind: 'refuse', path: '/rest/v1/users', times: null });
  await render('owen', 3);
  const retry = await screen.findByText('Try again');
  expect(screen.queryByText('Open Shifts')).toBeNull();
  await backend.liftFaults();
  fireEvent.press(retry);
  await screen.findByText('Open Shifts');
});

test('strangers are let in only after a second thought', async () => {
  const owen = await open('owen', 3);
  expect(rows()).toEqual(['Quiet Hours']);
  const strangers = screen.getByRole('switch', { name: 'Allow anyone to DM me' });
  fireEvent.press(strangers);
  // The switch must still be off while the question is open. It follows the saved preference, not
  // the tap.
  expect(strangers).not.toBeChecked();
  answer('Allow Anyone');
  expect(strangers).toBeChecked();
  // Just the changed key is stored. The defaults that the screen shows aren't written along with
  // it.
  await waitFor(async () => expect(await stored(owen)).toEqual({ allow_unsolicited_dms: 'on' }));
});

test('reminders about texts are snoozed, and muting them ends the snooze', async () => {
  const marcus = await open('marcus', 6);
  expect(rows()).toHaveLength(5);
  const press = (title: string) => act(async () => fireEvent.press(screen.getByText(title)));
  // The reminder rows are disabled while busy, and a press on a disabled row would be lost.
  await waitFor(() => expect(screen.getByRole('switch', { name: 'Quiet Hours' })).toBeEnabled());

  await press('Snooze SMS for 12 Hours');
  await screen.findByText(/^Snoozed until \d\d:\d\d$/);
  await press('Quiet Hours');
  await screen.findByText('23:00 – 06:00 · Callouts still come through');
  await press('Mute SMS Reminders');
  // Muting has to clear the snooze on screen as well as in the database, which the next lines
  // read.
  await waitFor(() => expect(screen.queryByText(/^Snoozed until/)).not.toBeOnTheScreen());
  const { data } = await service.from('sms_notification_preferences').select().eq('user_id', marcus).single();
  expect(data).toMatchObject({
    reminders_muted: true,
    reminders_snoozed_until: null,
    quiet_hours_enabled: true,
  });

  // Earlier alerts are dropped so that the last check sees only this press, on a row that is
  // disabled while reminders are muted.
  alert.mockClear();
  await press('Snooze SMS for 12 Hours');
  expect(alert).not.toHaveBeenCalled();
});

test('what is stored lies over the defaults, and unknown shift outcomes go', () => {
  const prefs = normalizePrefs({
    later: 'x',
    channels: { declined: { email: true }, unknown: { push: true } },
  });
  expect(prefs).toMatchObject({ later: 'x', dm_alerts: 'instant' });
  expect(Object.keys(prefs.channels)).toEqual(['assigned', 'not_selected', 'declined', 'rescheduled']);
  // The stored email choice lies over this outcome's defaults, so `in_app` and `push` are filled
  // in as true. Channels that aren't an object count as nothing stored.
  expect(prefs.channels.declined).toEqual({ in_app: true, push: true, email: true });
  expect(normalizePrefs({ channels: 'broken' })).toEqual(normalizePrefs(null));
});
