/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { signOut } from '@/api/session/signOut';
import { formatDay } from '@/lib/time/days';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

/**
 * Presses one key for each character, so '141' is three presses: 1, 4, 1.
 */
const pressKeys = (keys: string) => [...keys].forEach((key) => press(key));
/** Longer than the pause after which the form knows what is typed. */
const pause = () => act(() => new Promise((resolve) => setTimeout(resolve, 350)));

/**
 * Reads past the app, straight from the table. The heart rate serves as the mark of a set, so a
 * test that counts rows needs a number that no other set of that chart has. All matching rows come
 * back, which lets a set stored twice be noticed.
 */
const storedWith = async (chartId: string, heartRate: number) =>
  (
    await backend
      .serviceClient()
      .from('chart_vitals')
      .select('systolic_bp, heart_rate, etco2')
      .match({ chart_id: chartId, heart_rate: heartRate })
      .throwOnError()
  ).data;

// Puts back what jest.spyOn replaced during a test, so that the next one starts with the real
// functions.
afterEach(() => jest.restoreAllMocks());

// Follows one set through the whole way: typed on several pads, kept over an end of the app, sent
// while the answer is lost, and counted in the table at the end.
test('a set goes from pad to pad, outlives the app, and is stored once though its answer was lost', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  await openScreen('maya@sentrova.test', 'AddVital', { chartId });
  // Nothing is typed yet, so there is nothing to save.
  expect(await screen.findByRole('button', { name: 'Save Vitals' })).toBeDisabled();
  press(/^Blood Pressure/);
  // No key moves on to the lower number. The five digits have to come out as 120/80.
  pressKeys('12080');
  await pause();
  press('Next: Heart Rate');
  await pause();
  // There is no pause between these keys and going back, so the pad has to hand over what was
  // typed last when it is left.
  pressKeys('141');
  // Goes back as the phone's own back button does.
  act(() => navigationRef.goBack());
  await screen.findByRole('button', { name: 'Blood Pressure, 120/80' });
  expect(screen.getByRole('button', { name: 'Heart Rate, 141' })).toBeOnTheScreen();
  await pause();
  // The app is ended while a pad is open.
  press(/^ETCO₂/);
  // The pad isn't left after these keys, unlike above. The value has to be kept by the pauses
  // alone, before unmount ends everything.
  pressKeys('35');
  await pause();
  await pause();
  screen.unmount();
  // Opened with nothing but the chart, so the 35 below can only come from the draft that was kept.
  await openScreen('maya@sentrova.test', 'AddVital', { chartId });
  await screen.findByText(/^Not saved yet/);
  expect(screen.getByRole('button', { name: 'ETCO₂, 35' })).toBeOnTheScreen();
  await pause();
  // Has to come right before saving: the set is to reach the table while the app doesn't hear of
  // it.
  loseAnswer('chart_vitals');
  press('Save Vitals');
  await waitFor(() => expect(screen.queryByText('Add Vitals')).not.toBeOnTheScreen());
  // Compares the whole list, so a second row with this heart rate would fail here too.
  expect(await storedWith(chartId, 141)).toEqual([{ systolic_bp: 120, heart_rate: 141, etco2: 35 }]);

  screen.unmount();
  await openScreen('maya@sentrova.test', 'ChartDetail', { chartId, initialTab: 'vitals' });
  // The notice goes once the app no longer holds a copy of its own. Only then does the next count
  // tell whether sending again added a second row.
  await waitFor(() => expect(screen.queryByText(/^Saved on this phone/)).not.toBeOnTheScreen());
  expect(await storedWith(chartId, 141)).toHaveLength(1);
});

// Several presses share one act, so React doesn't draw between them. This is how fast typing looks
// to a pad whose screen lags behind.
test('on a busy phone, each key counts for the vital sign that it was meant for', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  await openScreen('owen@sentrova.test', 'AddVital', { chartId });
  fireEvent.press(await screen.findByRole('button', { name: /^Heart Rate/ }));
  // The phone draws only after all of them.
  act(() => {
    pressKeys('118');
    press('Next: Respirations');
    // These keys come while the heart rate is still drawn. If a key went by what was drawn last,
    // the 16 would be added to the 118.
    pressKeys('16');
  });
  expect(screen.getByRole('header', { name: 'Respirations' })).toBeOnTheScreen();
  act(() => {
    press('Next: SpO₂');
    pressKeys('97');
    press('Done');
    // This key comes after Done and belongs to nothing. It mustn't turn 97 into 979.
    pressKeys('9');
  });
  await screen.findByRole('button', { name: 'Heart Rate, 118' });
  expect(screen.getByRole('button', { name: 'Respirations, 16' })).toBeOnTheScreen();
  expect(screen.getByRole('button', { name: 'SpO₂, 97' })).toBeOnTheScreen();

  press(/^Temperature/);
  // The last keys and the way back are one step here, so the value has to arrive without any
  // drawing in between.
  act(() => {
    pressKeys('99');
    // Goes back as the phone's own back button does.
    navigationRef.goBack();
  });
  await screen.findByRole('button', { name: 'Temperature, 99' });
});

test('what no patient can have is asked about, and refused by nobody', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  // The texts come in as route parameters, so no pad is needed. The upper number is below the
  // lower one, which is what the app asks about.
  await openScreen('maya@sentrova.test', 'AddVital', { chartId, _systolic: '92', _diastolic: '158' });
  await screen.findByRole('button', { name: 'Blood Pressure, 92/158' });
  await pause();
  press('Save Vitals');
  await screen.findByText(/^Blood pressure 92\/158/);
  // The question leaves the decision to the user: after this answer the set is accepted and the
  // form closes.
  fireEvent.press(screen.getByRole('button', { name: 'Save anyway' }));
  await waitFor(() => expect(screen.queryByText('Add Vitals')).not.toBeOnTheScreen());
});

test('a set that comes too late for a completed chart is left without a question, and waits in the chart', async () => {
  const chartId = await chartIdOf(backend, 'Priya Raman');
  const charts = backend.serviceClient().from('charts');
  // The chart is opened first so that there is a screen to go back to from the form.
  await openScreen('maya@sentrova.test', 'ChartDetail', { chartId, initialTab: 'vitals' });
  act(() => navigationRef.navigate('AddVital', { chartId }));
  fireEvent.press(await screen.findByRole('button', { name: /^Heart Rate/ }));
  pressKeys('88');
  act(() => navigationRef.goBack());
  await screen.findByRole('button', { name: 'Heart Rate, 88' });
  await pause();
  // The chart is completed past the app and after the typing, so the form learns of it only when
  // it saves.
  await charts.update({ chart_status: 'completed' }).eq('id', chartId).throwOnError();
  press('Save Vitals');
  await screen.findByText(/^This chart is completed/);
  press('OK');
  await pause();
  // Leaving has to work with this one step. A question about unsaved entries would keep the chart,
  // and the notice in it, from showing.
  act(() => navigationRef.goBack());
  await screen.findByText(/^Not saved yet: .* Re-open the chart to add it/);
});

test('a set that is not stored waits for whoever took it, while somebody else uses the phone', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  const mayasDraft = /^Not saved yet/;
  await openScreen('maya@sentrova.test', 'AddVital', { chartId });
  fireEvent.press(await screen.findByRole('button', { name: /^Heart Rate/ }));
  pressKeys('143');
  await pause();
  press('Done');
  await pause();
  // 42501 is PostgreSQL's code for a missing privilege, so the server answers with a refusal,
  // which is not the same as no connection.
  await backend.fault({ kind: 'refuse', path: 'chart_vitals', method: 'POST', body: { code: '42501' } });
  press('Save Vitals');
  fireEvent.press(await screen.findByRole('button', { name: 'OK' }));
  // When the server ends a session, the user is signed out without a question about unsaved entries.
  await signOut();
  screen.unmount();

  await openScreen('grace@sentrova.test', 'AddVital', { chartId });
  // The lookahead rejects a button whose value begins with 143, the heart rate in the other user's
  // draft.
  await screen.findByRole('button', { name: /^Heart Rate, (?!143)/ });
  // Gives a draft the time to appear. Without it, the next check could pass only because it came
  // too early.
  await pause();
  expect(screen.queryByText(mayasDraft)).not.toBeOnTheScreen();
  await signOut();
  screen.unmount();

  await openScreen('maya@sentrova.test', 'AddVital', { chartId });
  await screen.findByText(mayasDraft);
  await pause();
  press('Save Vitals');
  await waitFor(() => expect(screen.queryByText('Add Vitals')).not.toBeOnTheScreen());
  // The draft survived two sign-outs and another user's session, and is stored exactly once.
  expect(await storedWith(chartId, 143)).toHaveLength(1);
});

test('the vitals of somebody who came two days ago ask for their day, which is today at first', async () => {
  const chartId = await chartIdOf(backend, 'Dana Kowalski');
  // An hour has 3,600,000 milliseconds, so this is two days ago. Both times of the chart are
  // moved, so that neither still says today.
  const intake_time = new Date(Date.now() - 48 * 3_600_000).toISOString();
  const since = { intake_time, created_at: intake_time };
  await backend.serviceClient().from('charts').update(since).eq('id', chartId).throwOnError();
  await openScreen('maya@sentrova.test', 'AddVital', { chartId, _heartRate: '87' });
  await screen.findByText('Today');
  press(/^Day/);
  const yesterday = new Date(Date.now() - 24 * 3_600_000);
  // The calendar starts at the current month. On the first of a month yesterday lies in the month
  // before: on 1 March one has to go back to February.
  if (yesterday.getMonth() !== new Date().getMonth()) press('Previous month');
  press(`${yesterday.getDate()} ${formatDay(yesterday, 'January 2026')}`);
  press('Confirm');
  await screen.findByText('Yesterday');
  press('Save Vitals');
  await waitFor(() => expect(screen.queryByText('Add Vitals')).not.toBeOnTheScreen());
  const { data } = await backend
    .serviceClient()
    .from('chart_vitals')
    .select('recorded_at')
    .match({ chart_id: chartId, heart_rate: 87 })
    .single()
    .throwOnError();
  // Choosing another day keeps the time of day, so the set lies 24 hours back. Rounding to whole
  // hours takes out the seconds that the test itself needs.
  expect(Math.round((Date.now() - Date.parse(data.recorded_at)) / 3_600_000)).toBe(24);
});
