/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native';

import { findUnsavedCharts, keepOpened } from '@/api/charts/uncharted';
import { toFieldChart } from '@/api/crew/fieldChart';
import { forgetWork } from '@/api/session/keptWork';
import { EMPTY_PATIENT } from '@/components/crew/patient/patientForm';
import { navigationRef } from '@/services/navigation';
import { drafts, writeAs } from '@/services/unsent/drafts';
import { newRecordIds } from '@/services/unsent/newRecordIds';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';
import { GRACE, MAYA } from '@/testing/people';
import { changeShift, setShifts } from '@/testing/shifts';

test('cards that could not load are named in one line, and come with another try', async () => {
  // Both faults stay on until they are lifted below, so retries made meanwhile can't bring the
  // cards in.
  for (const path of ['report_confirmation_requests', 'tasks']) {
    await backend.fault({ kind: 'fail', path, times: null });
  }
  await openScreen('marcus@sentrova.test', 'DashboardTab');
  // The names and their order come from useMissingCards, where reports stand before tasks.
  await screen.findByText("Couldn't load: reports to confirm, your tasks.", {}, { timeout: 15_000 });
  await backend.liftFaults();
  fireEvent.press(screen.getByRole('button', { name: 'Try again' }));
  await waitFor(() => expect(screen.queryByText(/^Couldn't load/)).toBeNull());
});

test('whoever has checked out is asked for notes on their treatments until the patient has left', async () => {
  const service = backend.serviceClient();
  // Maya starts out clocked in on this shift. It is ended further down while the screen is open,
  // which is the moment under test.
  const worked = { at: -1, provider: MAYA, status: 'In Progress', clock_in: inHours(-1) };
  await setShifts({ bubble_id: 'worked', ...worked }, { bubble_id: 'next', provider: MAYA });
  // Care teams and shifts hold the MAYA id, but a treatment's performed_by takes the auth user id,
  // so that has to be looked up.
  const { data: maya } = await service
    .from('users')
    .select('auth_user_id')
    .eq('bubble_user_id', MAYA)
    .single()
    .throwOnError();
  // Without a discharge_time the patient counts as still there.
  const { data: chart } = await service
    .from('charts')
    .insert({ patient_record: 'Kim Ode', patient_care_team: [MAYA], reference_event: 'fair' })
    .select('id')
    .single()
    .throwOnError();
  const given = { chart_id: chart.id, performed_at: inHours(0), performed_by: maya.auth_user_id };
  const treatment = { ...given, treatment_type: 'other' };
  // Two treatments without notes on one chart must still give a single card: findByText below
  // throws if "Chart Needs Notes" is there twice.
  await service.from('chart_treatments').insert([treatment, treatment]).throwOnError();

  await openScreen('maya@sentrova.test', 'DashboardTab');
  await screen.findByText('Chart Needs Notes', {}, { timeout: 15_000 });
  // Checking out takes "My Charts" away, but the request for notes has to stay and still lead to
  // the chart.
  await changeShift('worked', { clock_out: inHours(0), status: 'Completed' });
  await waitFor(() => expect(screen.queryByText('My Charts')).toBeNull(), { timeout: 15_000 });
  await press('Review Charts');
  await screen.findByRole('header', { name: 'Kim Ode' }, { timeout: 15_000 });

  // The treatments still have no notes. Only the discharge changes, so it alone must make the
  // request disappear.
  await service
    .from('charts')
    .update({ discharge_time: inHours(0) })
    .eq('id', chart.id)
    .throwOnError();
  // The home page loads nothing again that it has loaded within the last three seconds.
  await new Promise((resolve) => setTimeout(resolve, 3_100));
  // Navigation is driven from outside the rendered tree here, so act() lets React finish the
  // resulting updates before the next check.
  act(() => navigationRef.goBack());
  await waitFor(() => expect(screen.queryByText('Chart Needs Notes')).toBeNull(), { timeout: 15_000 });
});

test('what was kept for a chart is named when a tent has its patient, and is added once', async () => {
  const maya = await signIn('maya@sentrova.test');
  const charts = backend.serviceClient().from('charts');
  // The server already holds the text whose answer got lost, followed by "Sleeps." from somebody
  // else. The discharge and the pending deletion must not keep the draft from being continued.
  const { data: chart } = await charts
    .insert({
      patient_record: 'Kim Ode',
      patient_care_team: [MAYA],
      reference_event: 'fair',
      treatment_facility: 'tent',
      discharge_time: inHours(0),
      deletion_status: 'pending',
      treatment_notes: 'Epi pen 14:03. Sleeps.',
    })
    .select('id')
    .single()
    .throwOnError();
  // Three states of one text: empty when the chart was opened, "Epi pen 14:03." as already sent,
  // and the longer version that is still to be saved.
  const draft = {
    changes: { treatmentNotes: 'Epi pen 14:03. Left thigh.' },
    before: { treatmentNotes: '' },
    // The answer to this change got lost.
    sent: [{ treatmentNotes: 'Epi pen 14:03.' }],
  };
  // The key carries both the call and the chart's id, which ties the draft to this one chart.
  await drafts.keep(`field-chart:call:${chart.id}`, JSON.stringify(draft), maya);
  await openScreen('maya@sentrova.test', 'DashboardTab');
  await screen.findByText('What you wrote may not be in the chart yet.', {}, { timeout: 15_000 });
  await press('Continue');
  await screen.findByText(/^This chart is marked for deletion/);
  await screen.findByText(/Left thigh/);
  await press('Update');
  await screen.findByRole('button', { name: 'Dashboard' }, { timeout: 15_000 });
  await waitFor(() => expect(screen.queryByText(/may not be in the chart yet/)).toBeNull());
  const { data: now } = await charts.select('treatment_notes').eq('id', chart.id).single().throwOnError();
  // The part that was sent before is recognised as the medic's own and is replaced by the longer
  // text. Only "Sleeps." is left as somebody else's and follows on a new line. Without that, "Epi
  // pen 14:03." would stand there twice, as if two doses had been given.
  expect(now.treatment_notes).toBe('Epi pen 14:03. Left thigh.\nSleeps.');

  // A signature is kept under another kind of key than the notes, and it too must bring up the
  // card for this chart.
  const signature = { isInLieu: false, name: '', relation: '', refusal: 'Hostile' };
  await act(() => drafts.keep(`chart:${chart.id}:signature:patient`, JSON.stringify(signature)));
  await press('Continue');
  await screen.findByText('Not saved yet. Tap to save it', {}, { timeout: 15_000 });
  expect(await findUnsavedCharts()).toMatchObject([{ who: 'Kim Ode' }]);
  // Completing the chart on the server changes what the open card advises: the signature can no
  // longer be saved by a tap, and the chart has to be re-opened first.
  await charts.update({ chart_status: 'completed' }).eq('id', chart.id).throwOnError();
  await screen.findByText('Not saved yet. Re-open the chart to save it', {}, { timeout: 15_000 });
  // After the work is forgotten, the signature that was never saved must not be listed any more.
  await forgetWork();
  expect(await findUnsavedCharts()).toEqual([]);
});

test('patients of whom there is no chart yet are named, and one goes on with each where they were entered', async () => {
  const maya = await signIn('maya@sentrova.test');
  const startedAt = inHours(-1);
  // The card's title joins the first name and the complaint, giving "Elena, Headache". Kim's form
  // has no complaint filled in, so that card says just "Kim".
  const headache = { firstName: 'Elena', patientType: 'sick', chiefComplaint: 'Headache' };
  const call = { incident: { id: 'call', incidentNum: 7, eventId: 'fair' }, unitIdSearchable: 'CART 1' };
  // One draft for each of three ways to enter a patient. The prefix of the key tells which form
  // "Continue" has to open. The first two belong to an event, the last to a call.
  const kept = {
    'intake-fair:e': { chartId: 'e', startedAt, step: 1, data: headache },
    'fast-track-fair:b': { chartId: 'b', startedAt, form: { firstName: 'Bo', chiefComplaint: 'Blister' } },
    'field-patient:call': { ...call, form: { ...EMPTY_PATIENT, firstName: 'Kim' } },
  };
  for (const [key, draft] of Object.entries(kept)) await drafts.keep(key, JSON.stringify(draft), maya);
  // An id kept for Kim's record means that creating it may have been tried already. So Kim's card
  // says that the chart may exist, and only the other two say "No chart yet".
  await newRecordIds.keep('field-patient:call', { id: 'k' });
  await openScreen('maya@sentrova.test', 'DashboardTab');
  await press('Later');
  await screen.findByText('The chart may have been created. From call #7.');
  expect(screen.getAllByText(/^No chart yet\. Started/)).toHaveLength(2);
  const goOnWith = async (patient: string) => {
    const card = await screen.findByText(patient, {}, { timeout: 15_000 });
    // Several cards have a "Continue" button, so the search is confined to the card around the
    // patient's name. The three parent steps follow how the card is nested, so a changed layout
    // needs another number here.
    fireEvent.press(within(card.parent!.parent!.parent!).getByRole('button', { name: 'Continue' }));
  };

  // Each form is left before the next is opened: Elena and Kim are kept for later and Bo is
  // discarded. That is why Bo's card alone must be gone at the end.
  await goOnWith('Elena, Headache');
  await screen.findByRole('button', { name: 'Chief Complaint: Headache' });
  await press('Close');
  await press('Keep for later');
  await goOnWith('Bo, Blister');
  await screen.findByDisplayValue('Bo');
  await press('Back');
  await press('Discard');
  await goOnWith('Kim');
  await screen.findByDisplayValue('Kim');
  await press('Cancel');
  await press('Keep for later');
  expect(screen.queryByText('Bo, Blister')).toBeNull();
});

test('what a second medic kept names its patient after a sign-out, and arrives once they have left the unit', async () => {
  // Grace's shift is over, so she no longer belongs to the unit, and she isn't in the chart's care
  // team either.
  await setShifts({ bubble_id: 'done', at: -9, provider: GRACE, status: 'Completed' });
  const charts = backend.serviceClient().from('charts');
  // The whole row is selected because toFieldChart is fed with it below.
  const { data: row } = await charts
    .insert({
      patient_record: 'Bo Lind',
      patient_care_team: [MAYA],
      reference_event: 'fair',
      discharge_time: inHours(0),
      treatment_notes: 'Epi pen 14:03. Sleeps.',
    })
    .select()
    .single()
    .throwOnError();
  // Set before anything is kept, since the calls below don't say whose work they keep.
  writeAs(await signIn('grace@sentrova.test'));
  const draft = {
    changes: { treatmentNotes: 'Epi pen 14:03. Second dose 14:10.' },
    before: { treatmentNotes: 'Epi pen 14:03.' },
  };
  // The chart as Grace opened it, before "Sleeps." was added on the server. Keeping it is what
  // lets the card name the patient later.
  keepOpened('call', toFieldChart({ ...row, treatment_notes: 'Epi pen 14:03.' }));
  await drafts.keep(`field-chart:call:${row.id}`, JSON.stringify(draft));
  // Opened as well, but with no draft. Nothing unsaved depends on this patient, so the name must
  // not outlast the sign-out.
  keepOpened('call', toFieldChart({ ...row, id: 'next', patient_record: 'Somebody else' }));
  await forgetWork();
  const left = await AsyncStorage.multiGet(await AsyncStorage.getAllKeys());
  // Searches everything in the phone's storage, under whatever key, so a name left behind anywhere
  // fails the test.
  expect(JSON.stringify(left)).not.toContain('Somebody else');

  await openScreen('grace@sentrova.test', 'DashboardTab');
  await screen.findByText('Bo Lind', {}, { timeout: 15_000 });
  await press('Continue');
  await screen.findByRole('button', { name: 'Bo Lind' });
  await press('Update');
  await screen.findByRole('button', { name: 'Dashboard' }, { timeout: 15_000 });
  await waitFor(() => expect(screen.queryByText('Bo Lind')).toBeNull());
  const { data: now } = await charts.select().eq('id', row.id).single().throwOnError();
  // Grace's text replaces the "Epi pen 14:03." that she started from, and "Sleeps." survives on a
  // line of its own. Saving also adds her to the care team, after Maya.
  expect(now).toMatchObject({
    treatment_notes: 'Epi pen 14:03. Second dose 14:10.\nSleeps.',
    patient_care_team: [MAYA, GRACE],
  });
});
