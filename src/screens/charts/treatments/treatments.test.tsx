/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { AppState } from 'react-native';

import type { Treatment } from '@/api/charts/treatments';
import { drafts } from '@/services/unsent/drafts';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

import { entriesOf } from '../entry/draftKeys';
import { BODY_REGIONS, IV_COMPATIBLE_REGION_IDS } from './bodyMap/bodyRegions';
import { correctedTreatment, newTreatment } from './saveTreatment';
import { entryOf, newEntry, withIvLink } from './treatmentEntry';

/**
 * Looks the field up by its accessibility label at once, without waiting, so the form must already
 * be on the screen or getByLabelText throws.
 */
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);

/**
 * Reads the table itself with the service client, so the tests compare what the server holds, not
 * what the screen shows. The result is a list, and toMatchObject wants lists of equal length, so
 * an expected list of one element also proves that there is no second row.
 */
async function givenTo(chartId: string, treatmentType: string) {
  const { data } = await backend
    .serviceClient()
    .from('chart_treatments')
    .select('oxygen_lpm, suture_count, performed_by, notes')
    .match({ chart_id: chartId, treatment_type: treatmentType })
    .throwOnError();
  return data;
}

// Without this the spied Date.now would stay a day ahead for the tests that follow.
afterEach(() => jest.restoreAllMocks());

test('what was sent without an answer is there once, as it was corrected last, with nothing of another type', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  await openScreen('maya@sentrova.test', 'AddTreatment', { chartId });
  await screen.findByRole('button', { name: 'Suture' });
  press('Suture');
  // This count must not reach the stored row: for a new treatment ownFieldsOf picks only the
  // fields of the type chosen last.
  type('Count', '3');
  press('Change type');
  press('Oxygen');
  // The decimal comma is part of the test: "2,5" has to arrive as the number 2.5.
  type('Flow Rate', '2,5');
  // Has to be set up before the save. The row still reaches the table, as the check for 2.5 shows;
  // only the app doesn't learn of it.
  loseAnswer('chart_treatments');
  press('Save Treatment');
  await waitFor(() => expect(screen.queryByText('Treatment Details')).not.toBeOnTheScreen());
  expect(await givenTo(chartId, 'oxygen')).toMatchObject([{ oxygen_lpm: 2.5 }]);

  // The treatment waits on the phone, shows in the chart, and can be corrected there.
  screen.unmount();
  await openScreen('maya@sentrova.test', 'ChartDetail', { chartId, initialTab: 'treatments' });
  await screen.findByText(/^Saved on this phone/);
  // The \s also matches a non-breaking space between the number and its unit.
  fireEvent.press(screen.getByText(/2\.5\sLPM/));
  fireEvent.changeText(await screen.findByLabelText('Flow Rate'), '4');
  press('Update Treatment');
  // Still one row, now with 4: the correction changed the row that was already there. The check is
  // repeated because the sending may go on after the tap.
  await waitFor(async () =>
    expect(await givenTo(chartId, 'oxygen')).toMatchObject([{ oxygen_lpm: 4, suture_count: null }]),
  );
  expect(await givenTo(chartId, 'suture')).toEqual([]);
});

test('a size of thread is no count, a range is no flow, and only the chosen type is checked', async () => {
  const chartId = await chartIdOf(backend, 'Priya Raman');
  await openScreen('owen@sentrova.test', 'AddTreatment', { chartId, preselectedType: 'suture' });
  // Number('4-0') is NaN, so a thread size must be stopped before allFieldsOf turns the text into
  // a number.
  fireEvent.changeText(await screen.findByLabelText('Count'), '4-0');
  press('Save Treatment');
  await screen.findByText('Enter a whole number.');
  press('Change type');
  fireEvent.press(await screen.findByRole('button', { name: 'Oxygen' }));
  type('Flow Rate', '2-4');
  press('Save Treatment');
  await screen.findByText('Enter a number, such as 2.5.');
  // The save goes through now, although "4-0" was never corrected: a count that belongs to the
  // type left behind doesn't block it.
  type('Flow Rate', '2.4');
  press('Save Treatment');
  await waitFor(async () => expect(await givenTo(chartId, 'oxygen')).toMatchObject([{ oxygen_lpm: 2.4 }]));
});

test('what was given today is yesterday’s once the phone wakes up the next evening', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  const treatments = backend.serviceClient().from('chart_treatments');
  await treatments
    .update({ performed_at: inHours(0) })
    .eq('chart_id', chartId)
    .throwOnError();
  // The spy must be there before the screen opens, because it records the listeners that are added
  // while the screen renders.
  const phone = jest.spyOn(AppState, 'addEventListener');
  await openScreen('owen@sentrova.test', 'ChartDetail', { chartId, initialTab: 'treatments' });
  // The pattern starts with the time, so the line has no day in front of it yet. The text is kept
  // to find the same line again behind "Yesterday, ".
  const time = (await screen.findByText(/^\d\d:\d\d /)).props.children as string;
  // 86,400,000 ms are 24 hours. The spy still calls the real clock while the argument is worked
  // out; from then on the time stands still at that value.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 86_400_000);
  // Plays the return to the foreground by calling each recorded listener with 'active'. Changing
  // the clock alone renders nothing.
  act(() => phone.mock.calls.forEach(([, listener]) => listener('active')));
  await screen.findByText(`Yesterday, ${time}`);
});

test('whoever enters a medicine reads what the patient is allergic to', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  await openScreen('owen@sentrova.test', 'AddTreatment', { chartId, preselectedType: 'otc' });
  await screen.findByText('Allergies: Penicillin');
});

test('a dose counts with its last digit if "Confirm" is tapped in the same moment', async () => {
  const chartId = await chartIdOf(backend, 'Priya Raman');
  await openScreen('owen@sentrova.test', 'AddTreatment', { chartId, preselectedType: 'medication' });
  fireEvent.press(await screen.findByText('Tap to select dose...'));
  const field = await screen.findByLabelText(/custom dose/i);
  fireEvent.changeText(field, '0.2');
  // The outer act holds back rendering until both events are through, so "Confirm" is tapped while
  // the screen still shows the render for "0.2". A handler that relied on the text of that render
  // would take 0.2 instead of 0.25.
  act(() => {
    fireEvent.changeText(field, '0.25');
    press('Confirm');
  });
  await screen.findByText(/^0\.25/);
});

test('a dose or a route that may have been meant otherwise is asked for again', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  await openScreen('owen@sentrova.test', 'AddTreatment', { chartId, preselectedType: 'medication' });
  fireEvent.press(await screen.findByText('Tap to select dose...'));
  fireEvent.changeText(await screen.findByLabelText(/custom dose/i), '50');
  press('Confirm');
  // The dose has taken the place of the prompt, so a dose is set before any medicine is chosen.
  // That is what makes Ketamine ask for it again.
  await waitFor(() => expect(screen.queryByText('Tap to select dose...')).not.toBeOnTheScreen());
  async function choose(medicine: string) {
    fireEvent.press(await screen.findByText('Medication'));
    fireEvent.changeText(await screen.findByPlaceholderText('Search by name...'), medicine);
    fireEvent.press(await screen.findByText(medicine));
  }
  await choose('Ketamine');
  await screen.findByText('Enter the dose of Ketamine again');

  // Aspirin brings the route PO with it. Atropine must not inherit that route, so the prompt has
  // to come back.
  await choose('Aspirin');
  await screen.findByText('PO');
  await choose('Atropine');
  await screen.findByText('Tap to select route...');
});

test('a dose is doubted that is usual by another route only', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  const given = { id: 't', performedAt: new Date().toISOString(), treatmentType: 'medication' };
  const epinephrine = {
    medName: 'Epinephrine (Anaphylaxis)',
    medDose: '0.5',
    medDoseUnit: 'mg',
    medRoute: 'IM',
  };
  await openScreen('owen@sentrova.test', 'AddTreatment', {
    chartId,
    existingTreatment: JSON.stringify({ ...given, ...epinephrine }),
  });
  const route = await screen.findByText('IM');
  // 0.5 mg is the upper end of 0.3–0.5 mg, so by IM there is nothing to doubt. This may only be
  // checked once the route is shown, or the hint would be missing simply because the form wasn't
  // there yet.
  expect(screen.queryByText(/^Typical dose/)).toBeNull();
  fireEvent.press(route);
  fireEvent.press(await screen.findByText('IV'));
  await screen.findByText('Typical dose: 0.3–0.5 mg IM — confirm?');
});

test('what the server refused is there the next time, with its time', async () => {
  const chartId = await chartIdOf(backend, 'Lena Ortiz');
  await openScreen('owen@sentrova.test', 'AddTreatment', { chartId, preselectedType: 'suture' });
  fireEvent.changeText(await screen.findByLabelText('Count'), '3');
  // Unlike a lost answer, a refusal leaves no row behind, so the entry now exists on the phone
  // only.
  await backend.fault({ kind: 'refuse', path: 'chart_treatments', method: 'POST', body: { code: '42501' } });
  press('Save Treatment');
  fireEvent.press(await screen.findByRole('button', { name: 'OK' }));
  screen.unmount();

  await openScreen('owen@sentrova.test', 'AddTreatment', { chartId, preselectedType: 'suture' });
  await screen.findByText(/^Not saved yet: your entry from \d\d:\d\d/);
  // Nothing is typed again before this save, so the 3 in the stored row can only come from the
  // kept entry.
  press('Save Treatment');
  await waitFor(() => expect(screen.queryByText('Treatment Details')).not.toBeOnTheScreen());
  expect(await givenTo(chartId, 'suture')).toMatchObject([{ suture_count: 3 }]);
});

test('a correction that was begun before the app ended leaves what a colleague has corrected since', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  const given = () => backend.serviceClient().from('chart_treatments');
  const { data } = await given()
    .insert({
      chart_id: chartId,
      treatment_type: 'suture',
      suture_count: 3,
      performed_at: new Date().toISOString(),
    })
    .select('id, performed_at')
    .single()
    .throwOnError();
  // Opens the form with the treatment as the chart would pass it. JSON.stringify leaves out notes
  // that are undefined, so the first opening has none.
  const open = (notes?: string) =>
    openScreen('maya@sentrova.test', 'AddTreatment', {
      chartId,
      existingTreatment: JSON.stringify({
        id: data.id,
        performedAt: data.performed_at,
        treatmentType: 'suture',
        sutureCount: 3,
        notes,
      }),
    });
  await open();
  fireEvent.changeText(await screen.findByLabelText('Count'), '4');
  // The draft is written some time after the typing. Unmounting before it is stored could lose the
  // 4.
  await waitFor(async () => expect((await drafts.findAll(entriesOf('treatment', chartId))).size).toBe(1));
  screen.unmount();

  await given().update({ notes: 'Left hand' }).eq('id', data.id).throwOnError();
  await open('Left hand');
  await screen.findByText(/^Not saved yet/);
  press('Update Treatment');
  // The draft was begun without notes. Only the count that was changed in it may be sent, or the
  // empty notes would replace "Left hand".
  await waitFor(async () =>
    expect(await givenTo(chartId, 'suture')).toMatchObject([{ suture_count: 4, notes: 'Left hand' }]),
  );
});

test('nobody is put in the place of a giver who has no account', () => {
  const performer = { bubbleUserId: '', supabaseUuid: '', fullName: 'Jo March', role: '' };
  const context = { chart: { id: 'c', patientCareTeam: [] }, user: null, zone: null };
  const told = { chart: null, vitals: [], treatments: [] };
  const entry = newTreatment('t', { ...newEntry('cpr', null, told), performer }, context);
  // An empty supabaseUuid can't point to an account, so performedBy stays null and the name moves
  // into the notes.
  expect(entry.steps[0]!.fields).toMatchObject({ performedBy: null, notes: 'Given by Jo March' });

  // Once the treatment has another giver, only that one is named.
  const owen = { ...performer, supabaseUuid: 'owen', fullName: 'Owen' };
  // Corrects nothing but the giver, so any other field in the result comes from the change of
  // giver.
  const correct = (performedBy: string | null, notes: string) => {
    const given = { id: 't', performedAt: inHours(0), treatmentType: 'cpr', performedBy, notes } as Treatment;
    return correctedTreatment(given, { ...entryOf(given), performer: owen }, context).steps[0]!.fields;
  };
  expect(correct(null, 'Pain 8 of 10\nGiven by Jo March')).toMatchObject({
    performedBy: 'owen',
    notes: 'Pain 8 of 10',
  });
  // Both notes must stay. In the first the former giver had an account, so the line is no name put
  // there in place of one; in the second more text follows the name.
  for (const [giver, notes] of [
    ['maya', 'Given by mouth'],
    [null, 'Given by Jo March, itching since'],
  ] as const) {
    // toEqual allows no further field with a value, so the notes aren't sent at all and stay as
    // stored.
    expect(correct(giver, notes)).toEqual({ performedBy: 'owen', performerName: 'Owen' });
  }
});

test('the notes name one IV: the one that was chosen last, on a line of its own', () => {
  const left = { ivGauge: '18g', ivSite: 'Left AC' };
  // Without gauge and site linkTo falls back to "Via IV", since the missing gauge is filtered out
  // and 'IV' stands in for the site.
  const bare = { ivGauge: null, ivSite: null };
  const accesses = [left, bare];
  const notes = withIvLink('Pain 8 of 10', accesses, left);
  expect(notes).toBe('Pain 8 of 10\nVia 18g Left AC\n');
  expect(withIvLink(notes, accesses, bare)).toBe('Pain 8 of 10\nVia IV\n');
  // "Toradol" was typed behind the line break that ends the link, so it is a line of its own. The
  // old link is dropped and the new one goes to the end.
  expect(withIvLink(`${notes}Toradol`, accesses, bare)).toBe('Pain 8 of 10\nToradol\nVia IV\n');
  expect(withIvLink('Via 18g Left AC', accesses, null)).toBe('');
  // Each line starts like a link but fails NAMES_IV: the first has no gauge, the second goes on
  // after a comma, and the third ends in a word that isn't one of the three allowed in brackets.
  const typed = 'Via nebulizer\nVia 20g EJ, pushed slowly\nVia 18g Left AC (infiltrated)';
  const regions = BODY_REGIONS.filter(({ id }) => IV_COMPATIBLE_REGION_IDS.has(id));
  const onMap = regions.flatMap((region) => [region, ...region.subRegions]).map(({ label }) => label);
  // None of these sites with 18g is in accesses, so only the pattern can remove the line. A label
  // on the map that NAMES_IV doesn't match, such as one with a word in lower case, fails here.
  for (const site of ['Right AC', ...onMap]) {
    expect(withIvLink(`${typed}\nVia 18g ${site}`, accesses, left)).toBe(`${typed}\nVia 18g Left AC\n`);
  }
});
