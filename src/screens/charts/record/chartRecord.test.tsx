/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { openTarget } from '@/api/notifications/routing';
import { closeNote, openNote, refusalOf, writeNote } from '@/contexts/charts/notes';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { ELENA } from '@/testing/people';
import { press } from '@/testing/press';

import { pickedDrugs } from './pickers/pickerResults';

/**
 * A way to the table beside the app's own, so that a test can arrange a chart and see what was
 * really stored.
 */
const charts = () => backend.serviceClient().from('charts');

/**
 * Puts one patient's chart into a known state, opens it as the given user and returns a reader for
 * stored columns. The tests share this chart, so its status and deletion are reset first;
 * `changes` is spread last and can override both. `single` fails unless exactly one chart matches.
 */
async function openChart(email: string, changes: Record<string, unknown> = {}) {
  const { data } = await charts()
    .update({ chart_status: 'in_progress', deletion_status: null, ...changes })
    .eq('patient_record', 'Jordan Dale')
    .select('id')
    .single()
    .throwOnError();
  await openScreen(email, 'ChartDetail', { chartId: data.id });
  // The name may stand in several places, and `findByText` would fail on more than one match.
  await screen.findAllByText('Jordan Dale');
  // Each call queries again, so the reader can be polled inside `waitFor`. The cast to 'id' merely
  // satisfies the type checker; any column name can be passed.
  return async (column: string) =>
    (await charts().select('*').eq('id', data.id).single().throwOnError()).data[column as 'id'];
}

/**
 * Looks at once and throws if the radio isn't there, so the chart must be on the screen already.
 * `answer` below waits for its button instead.
 */
const level = (name: string) => screen.getByRole('radio', { name });
const answer = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));

beforeEach(async () => {
  await AsyncStorage.clear();
});
// Runs after a failed test too, so a fault that was never used up doesn't reach the next one.
afterEach(() => backend.liftFaults());

test('a triage level that the server refuses is taken back with a word, and can be sent again', async () => {
  const stored = await openChart('owen@sentrova.test', { triage_level: 'yellow' });
  // A press on a radio that is still disabled would have no effect.
  await waitFor(() => expect(level('Red')).toBeEnabled());
  // Hits the PATCH alone, so the chart can still be read. The retry below succeeds without lifting
  // the fault, so it must be used up by the first attempt.
  await backend.fault({ kind: 'refuse', path: '/rest/v1/charts', method: 'PATCH' });

  fireEvent.press(level('Red'));
  // Checked without waiting: the choice shows before the server has answered, and goes back to
  // yellow once the refusal is in.
  expect(level('Red')).toBeChecked();
  await screen.findByText('Could not change the triage level');
  expect(level('Yellow')).toBeChecked();
  await answer('Try again');
  await waitFor(async () => expect(await stored('triage_level')).toBe('red'));
  await waitFor(() => expect(level('Red')).toBeChecked());
});

test('the tent reads what the crew in the field saw at first', async () => {
  await openChart('owen@sentrova.test', { general_impression: 'Hives, lips slightly swollen' });
  await screen.findByText('General Impression');
  expect(screen.getByText('Hives, lips slightly swollen')).toBeOnTheScreen();
});

test('whoever came without a name is still known by what was seen on them', async () => {
  await openChart('owen@sentrova.test', {
    unknown_pseudonym: 'Red Patient 1',
    unknown_descriptor: 'Red hoodie',
    identifying_marks: 'Medical bracelet EPILEPSY',
  });
  await screen.findByText('Medical bracelet EPILEPSY');
  expect(screen.getByText('Red Patient 1')).toBeOnTheScreen();
  expect(screen.getByText('Red hoodie')).toBeOnTheScreen();
});

// Takes the stored list from ['Moonshine'] to both drugs, to the second alone and to an empty
// list. Each step waits until the last is stored. The exact comparisons also prove that the
// leftover choice for another patient doesn't get in.
test('taking every drug out in the picker empties the list', async () => {
  // A choice for another patient that no screen has taken.
  pickedDrugs.set(['Heroin']);
  const stored = await openChart('owen@sentrova.test', { drugs_on_board: true, drug_names: ['Moonshine'] });
  await screen.findByText('Moonshine');
  // The press is repeated for as long as it throws, until the button can be pressed.
  await waitFor(() => press('1 drug selected'));
  await screen.findByText('Drugs on Board');
  // Taken from the table, so the test doesn't depend on which drugs are listed there.
  const name = (
    await backend.serviceClient().from('recreational_drugs').select('name').limit(1).throwOnError()
  ).data[0]!.name;
  fireEvent.press(await screen.findByRole('checkbox', { name }));
  expect(screen.getByText('2 selected')).toBeOnTheScreen();
  press('Done');
  await waitFor(async () => expect(await stored('drug_names')).toEqual(['Moonshine', name]));

  press(`Remove Moonshine`);
  await waitFor(async () => expect(await stored('drug_names')).toEqual([name]));
  await answer('1 drug selected');
  // This drug is already selected, so the same press now takes it out.
  fireEvent.press(await screen.findByRole('checkbox', { name }));
  press('Done');
  await waitFor(async () => expect(await stored('drug_names')).toEqual([]));
  expect(await screen.findByText('Select drugs...')).toBeOnTheScreen();
});

test('a drug or a colleague reaches the chart, although its notice and that of another were read in between', async () => {
  const stored = await openChart('grace@sentrova.test', { drugs_on_board: true, drug_names: [] });
  const own = await stored('id');
  const { data: other } = await charts().select('id').neq('id', own).limit(1).single().throwOnError();
  // Opens this chart, another one and this one again over the open picker, then goes back twice.
  // The test carries on in the picker right after, so it must still be there, and its result must
  // still reach the chart it was opened from.
  function readNotices() {
    for (const chartId of [own, other!.id, own]) {
      act(() => openTarget({ screen: 'ChartDetail', params: { chartId } }));
    }
    act(() => navigationRef.goBack());
    act(() => navigationRef.goBack());
  }

  await answer('Select drugs...');
  fireEvent.press(await screen.findByRole('checkbox', { name: 'GHB' }));
  readNotices();
  press('Done');
  await waitFor(async () => expect(await stored('drug_names')).toEqual(['GHB']));

  // The size of the team isn't set by the test, so it is read first and compared with one more.
  const team = await stored('patient_care_team');
  await answer('Add Care Team Member');
  await screen.findByText('Select Provider');
  readNotices();
  fireEvent.press(await screen.findByRole('radio', { name: /^Hana Wells/ }));
  await waitFor(async () => expect(await stored('patient_care_team')).toHaveLength(team.length + 1));
});

test('a completed chart takes no changes until somebody opens it again', async () => {
  const stored = await openChart('owen@sentrova.test', {
    chart_status: 'completed',
    chart_completed_at: new Date().toISOString(),
  });
  await screen.findByText('Chart completed');
  expect(level('Red')).toBeDisabled();
  expect(screen.getByRole('switch', { name: 'Alcohol involved' })).toBeDisabled();
  // Somebody was still writing when a colleague completed the chart.
  const note = openNote(await stored('id'), 'treatment_notes', '');
  act(() => writeNote(note, 'Walks home with a friend.'));
  act(() => closeNote(note));
  await screen.findByText('Treatment Notes · not sent yet');
  // The server's refusal doesn't discard the note. It waits on the phone and is stored after the
  // chart is open again, which the last line checks.
  await waitFor(() => expect(refusalOf(note)).toMatch(/completed/));

  press('Re-open');
  await screen.findByText('Re-open chart');
  // The button that opened the dialog has the same name as the one that confirms it; the latter
  // comes last in the tree.
  fireEvent.press(screen.getAllByRole('button', { name: 'Re-open' }).at(-1)!);
  await waitFor(() => expect(screen.queryByText('Chart completed')).not.toBeOnTheScreen());
  expect(await stored('chart_status')).toBe('in_progress');
  await waitFor(() => expect(level('Red')).toBeEnabled());
  await waitFor(async () => expect(await stored('treatment_notes')).toContain('Walks home with a friend.'));
});

test('only who may decides on a deletion', async () => {
  const pending = { deletion_status: 'pending', deletion_requested_at: new Date().toISOString() };
  await openChart('owen@sentrova.test', pending);
  await screen.findByText('Deletion pending approval');
  // By now the chart has loaded, so the absence of 'Approve' below isn't a matter of looking too
  // early.
  await waitFor(() => expect(level('Red')).toBeEnabled());
  expect(screen.queryByRole('button', { name: 'Approve' })).toBeNull();
  // Takes the first user's screen away, so that the queries below can't find anything on it.
  screen.unmount();

  const stored = await openChart('elena@sentrova.test', { ...pending, deletion_requested_by: null });
  await screen.findByRole('button', { name: 'Approve' });
  // Makes the signed-in user the one who asked for the deletion. 'Approve' then has to vanish from
  // the open screen, while 'Reject' still works: nobody approves their own request.
  const own = { deletion_requested_by: ELENA };
  await charts()
    .update(own)
    .eq('id', await stored('id'))
    .throwOnError();
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Approve' })).toBeNull());
  await answer('Reject');
  await waitFor(async () => expect(await stored('deletion_status')).toBe('rejected'));
  await waitFor(() => expect(screen.queryByText('Deletion pending approval')).not.toBeOnTheScreen());
});
