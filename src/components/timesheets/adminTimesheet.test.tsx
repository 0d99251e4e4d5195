/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';

/**
 * Prepares and checks rows directly in the backend, apart from the app's own session.
 */
const service = backend.serviceClient();
/**
 * Waits until the button is there. A pattern serves for names with changing parts, such as the
 * elapsed time.
 */
const button = (name: string | RegExp) => screen.findByRole('button', { name });

/**
 * Finds only Load In work without an end, so a row drops out once it has ended or changed its
 * category.
 */
async function readRunning() {
  const { data } = await service
    .from('timesheets')
    .select()
    .eq('category', 'Load In')
    .eq('type', 'admin')
    .is('time_end', null);
  return data!;
}

test('office work starts on the Shifts tab, and ends on the dashboard once there is a word about it', async () => {
  // The filter holds for each row with an id, so the test starts with an empty table.
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  await openScreen('maya@sentrova.test', 'ShiftsTab');
  fireEvent.press(await button(/Start Admin Timesheet/));
  // Appears once the passes have loaded, in place of "Loading passes…".
  await screen.findByText('2 of 2 passes left this week');
  fireEvent.press(await button('Start Load In timesheet'));
  // While office work is running, no second one can be started.
  await waitFor(() => expect(screen.queryByText('Start Admin Timesheet')).not.toBeOnTheScreen());
  // toMatchObject on an array also checks its length, so this proves that exactly one entry was
  // started.
  expect(await readRunning()).toMatchObject([{ status: 'In Progress', task: 'Load In' }]);

  act(() => navigationRef.navigate('DashboardTab'));
  fireEvent.press(await button(/^Active admin timesheet: Load In, 0:\d\d elapsed/));
  // Work can't be ended without notes. The update below fills them in, and the same button is
  // pressed later.
  expect(await button('End admin timesheet')).toBeDisabled();
  await screen.findByText('Add notes first.');

  // Notes that are written elsewhere arrive by themselves.
  const [{ id }] = await readRunning();
  // The row is found by its id from here on, because its category is about to change and
  // readRunning would miss it.
  await act(() => service.from('timesheets').update({ notes: 'Two pallets' }).eq('id', id).throwOnError());
  await screen.findByText('Two pallets');
  fireEvent.press(await button('Change category'));
  fireEvent.press(await button('Load Out'));
  fireEvent.press(await button('End admin timesheet'));
  // The answer to the question that askFirst puts. The press before it only opened that question.
  fireEvent.press(await screen.findByLabelText('End'));
  // Asked again until it holds, since the category and the end are saved in the background.
  await waitFor(async () => {
    const { data } = await service.from('timesheets').select().eq('id', id).single();
    expect(data).toMatchObject({ status: 'Submitted', category: 'Load Out', time_end: expect.any(String) });
  });
  await waitFor(() => expect(screen.queryByText('ADMIN TIMESHEET')).not.toBeOnTheScreen());
});

test('notes that are still on the phone keep nobody from ending their work, and can be saved after it', async () => {
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  // The entry needs the id of the account that the app signs in with, or it wouldn't be that
  // user's running work.
  const { data: maya } = await service.from('users').select('auth_user_id').eq('first_name', 'Maya').single();
  const now = new Date().toISOString();
  const work = { type: 'admin', category: 'Load In', status: 'In Progress', notes: 'Two pallets' };
  await service
    .from('timesheets')
    .insert({ ...work, contractor: maya!.auth_user_id, time_start: now, timesheet_date: now })
    .throwOnError();
  await openScreen('maya@sentrova.test', 'DashboardTab');
  await press(/^Active admin timesheet: Load In/);
  await press('Edit notes');
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Two pallets and the tent');
  // Both of these target PATCH requests to timesheets, and they have to be in place before Save is
  // pressed.
  await backend.fault({ kind: 'fail', path: '/rest/v1/timesheets', method: 'PATCH', times: 3 });
  loseAnswer('timesheets', 3, 'PATCH');
  // The order matters: the save is tried, its failure is acknowledged, and the page is left with
  // the text kept on the phone.
  for (const name of ['Save', 'OK', 'Back', 'Keep for later']) await press(name);
  await press('End admin timesheet');
  fireEvent.press(await screen.findByLabelText('End'));
  // Ending the work leads to the list of timesheets, where the entry is opened again.
  await press(/^View Load In timesheet/);
  await press('Edit notes');
  // The longer text shows that the kept draft came back, since the entry was created with just
  // "Two pallets".
  await screen.findByDisplayValue('Two pallets and the tent');
  await press('Save');
  await waitFor(async () => {
    // single needs exactly one row, which holds because the table was emptied and one entry
    // inserted.
    const { data } = await service.from('timesheets').select('status, notes').single();
    expect(data).toMatchObject({ status: 'Submitted', notes: 'Two pallets and the tent' });
  });
});

test('whoever ends what a reviewer has ended meanwhile reads when that was', async () => {
  // These times are hardly ever before midnight. Office work that began yesterday would be ended in another way.
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
  // A function, so that each query starts from a fresh builder and no filters carry over.
  const timesheets = () => service.from('timesheets');
  await timesheets().delete().not('id', 'is', null).throwOnError();
  const { data: maya } = await service.from('users').select('auth_user_id').eq('first_name', 'Maya').single();
  const work = { type: 'admin', category: 'Load In', status: 'In Progress', notes: 'Two pallets' };
  await timesheets()
    .insert({ ...work, contractor: maya!.auth_user_id, time_start: minutesAgo(4) })
    .throwOnError();
  await openScreen('maya@sentrova.test', 'DashboardTab');
  fireEvent.press(await button(/^Active admin timesheet: Load In/));
  await screen.findByText('Two pallets');

  // The phone doesn't learn that the reviewer has ended the work.
  await backend.fault({ kind: 'fail', path: '/rest/v1/timesheets', method: 'GET', times: null });
  await timesheets()
    .update({ time_end: minutesAgo(2), status: 'Pending' })
    .eq('category', 'Load In')
    .throwOnError();
  // The app still takes the work for running, so its button is there although the row has ended.
  fireEvent.press(await button('End admin timesheet'));
  fireEvent.press(await screen.findByLabelText('End'));
  // The end from two minutes ago comes back in place of the present time. That gap is what makes
  // the app show this alert.
  await screen.findByText(/^Your hours ended at \d\d:\d\d /);
  // The fault was set without a number of times, so it is lifted here, before it can reach other
  // tests.
  await backend.liftFaults();
});
