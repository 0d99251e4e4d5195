/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor, within } from '@testing-library/react-native';

import { formatDay } from '@/lib/time/days';
import { pad2 } from '@/lib/time/time24';
import { utcToZonedWallTime, zonedWallTimeToUtc } from '@/lib/time/zoneTime';
import { isStrayTouch } from '@/services/device/quickTaps';
import { drafts } from '@/services/unsent/drafts';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { loseSignalAfter } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';

import { entryKey } from '../entry/draftKeys';

const BEFORE_LAST_CARE = 'This is before the last vitals or treatment';

const button = (name: string | RegExp) => screen.findByRole('button', { name });
const press = async (name: string | RegExp) => fireEvent.press(await button(name));
const choose = async (role: 'radio' | 'checkbox', name: string | RegExp) =>
  fireEvent.press(await screen.findByRole(role, { name }));
const type = async (label: string, text: string) =>
  fireEvent.changeText(await screen.findByLabelText(label), text);

/** Waits until the screens over the chart have closed and a row of the chart says this. */
const seeRow = async (name: string, says: string) =>
  waitFor(() => within(screen.getByRole('button', { name })).getByText(says));

async function stored(chartId: string) {
  const { data } = await backend.serviceClient().from('charts').select().eq('id', chartId).single();
  return data!;
}

async function openActions(patient: string): Promise<string> {
  const chartId = await chartIdOf(backend, patient);
  await openScreen('owen@sentrova.test', 'ChartDetail', { chartId, initialTab: 'actions' });
  return chartId;
}

test('each way to leave asks for its own details, and writes them', async () => {
  // The unit that met the patient in the field isn't the one that takes them to the hospital.
  const metBy = { met_by_unit: 'CART 1', transport_unit_id: 'CART 1' };
  await backend.serviceClient().from('charts').update(metBy).eq('patient_record', 'Marcus Feld');
  const chartId = await openActions('Marcus Feld');

  await press(/^Patient Disposition/);
  await press(/^Transported to Hospital/);
  await type('Transport Agency', ' City EMS ');
  expect(await button('Set Disposition')).toBeDisabled();
  await type('Transport Unit', 'Medic 12');
  await press('Set Disposition');
  await seeRow('Patient Disposition', 'Transported to Hospital');
  const transported = await stored(chartId);
  expect(transported).toMatchObject({
    disposition: 'Transported to Hospital',
    transport_level: 'als',
    offsite_transport_agency: 'City EMS',
    transport_unit_id: 'Medic 12',
    offsite_transport_destination: 'Queens General',
    pending_transport: false,
    patient_deceased: false,
    discharge_time: transported.disposition_at,
    disposition_set_by: expect.any(String),
  });

  await press(/^Patient Disposition/);
  await press(/^Patient Eloped/);
  await choose('radio', 'Altered');
  await type('Narrative', 'Left by the east gate.');
  await choose('checkbox', 'None');
  await choose('checkbox', 'Security');
  await choose('checkbox', 'EMS On Scene');
  await press('Set Disposition');
  await seeRow('Patient Disposition', 'Patient Eloped');
  expect(await stored(chartId)).toMatchObject({
    disposition: 'Patient Eloped',
    disposition_last_seen_status: 'altered',
    disposition_narrative: 'Left by the east gate.',
    disposition_parties_notified: ['security', 'ems_on_scene'],
    disposition_at: transported.disposition_at,
    offsite_transport_agency: 'City EMS',
  });

  await press(/^Patient Disposition/);
  await press(/^Patient Deceased/);
  await press('Confirm Deceased');
  await choose('checkbox', 'Coroner / ME');
  await type('Narrative', 'Pronounced by Dr Lee.');
  await press('Set Disposition');
  await screen.findByText(/disposition is "Patient Eloped". It says: Left by the east gate./);
  await press('Replace');
  await seeRow('Patient Disposition', 'Patient Deceased');
  expect(await stored(chartId)).toMatchObject({
    patient_deceased: true,
    disposition_narrative: 'Pronounced by Dr Lee.',
    disposition_parties_notified: ['coroner_me'],
  });
});

test('a signature is collected in between, and what was entered is there afterwards, with its time', async () => {
  await openActions('Jordan Dale');
  await press(/^Patient Disposition/);
  await press(/^Treated & Released/);
  await choose('radio', /^Unknown/);
  await press(/^Witness Signature: missing/);
  await waitFor(() => expect(screen.queryByText('Signatures (optional)')).not.toBeOnTheScreen());
  await seeRow('Patient Disposition', 'Pending\nNot saved yet: Treated & Released');
  await button(/^Witness Signature/);

  await press(/^Patient Disposition/);
  await press(/^Treated & Released/);
  await waitFor(() => expect(screen.getByRole('radio', { name: /^Unknown/ })).toBeChecked());
  await waitFor(async () => {
    const [draft] = (await drafts.findAll<{ changes: { at?: string } }>('chart:')).values();
    expect(Date.parse(draft!.changes.at!)).toBeLessThan(Date.now());
  });
});

test('a disposition that waited on the phone replaces the one that was set meanwhile only when asked to', async () => {
  const chartId = await openActions('Priya Raman');
  const changes = {
    at: new Date().toISOString(),
    lastSeenStatus: 'alert',
    narrative: 'Left.',
    partiesNotified: ['security'],
  };
  const before = { at: '', lastSeenStatus: '', narrative: '', partiesNotified: [] };
  await drafts.keep(entryKey('disposition', chartId, 'ELOPED'), JSON.stringify({ changes, before }));
  await seeRow('Patient Disposition', 'Treated & Released\nNot saved yet: Patient Eloped');

  await press(/^Patient Disposition/);
  await press(/^Patient Eloped/);
  await screen.findByDisplayValue('Left.');
  await press('Set Disposition');
  await screen.findByText(/Treated & Released: \w+ \d+, \d\d:\d\d/);
  await press('Cancel');
  expect((await stored(chartId)).disposition).toBe('Treated & Released');

  // The form of a refusal shows nothing of the other disposition, but asks as well.
  screen.unmount();
  const refused = {
    changes: { at: changes.at, refusalReason: 'Feels fine' },
    before: { at: '', refusalReason: '' },
  };
  await drafts.keep(entryKey('disposition', chartId, 'REFUSED_TRANSPORT'), JSON.stringify(refused));
  await openScreen('owen@sentrova.test', 'DispositionDetail', { chartId, key: 'REFUSED_TRANSPORT' });
  await screen.findByDisplayValue('Feels fine');
  await press('Set Disposition');
  await screen.findByText('This patient\'s disposition is "Treated & Released". Replace it?');
  await press('Cancel');
  expect((await stored(chartId)).disposition).toBe('Treated & Released');
});

test('a disposition that others set while the form is open is replaced only when asked to', async () => {
  const chartId = await openActions('Jordan Dale');
  await press(/^Patient Disposition/);
  await press(/^Treated & Released/);
  await choose('radio', /^NKDA/);
  const change = backend.serviceClient().from('charts').update({ disposition: 'Patient Eloped' });
  await change.eq('id', chartId).throwOnError();
  // The phone hasn't heard of the colleague's change yet.
  await press('Set Disposition');
  await screen.findByText(/since set this patient's disposition to "Patient Eloped"/);
  await press('Cancel');
  expect((await stored(chartId)).disposition).toBe('Patient Eloped');
  await press('Set Disposition');
  await press('Replace');
  await seeRow('Patient Disposition', 'Treated & Released');
});

test('what others write about another disposition doesn’t get into this one, and is read before it is replaced', async () => {
  const chartId = await openActions('Jordan Dale');
  await press(/^Patient Disposition/);
  await press(/^Patient Eloped/);
  const theirs = {
    disposition: 'Patient Deceased',
    disposition_narrative: 'Pronounced by Dr Lee.',
    disposition_parties_notified: ['security'],
  };
  await backend.serviceClient().from('charts').update(theirs).eq('id', chartId).throwOnError();
  await choose('radio', 'Altered');
  await type('Narrative', 'Walked off.');
  await choose('checkbox', 'None');
  await press('Set Disposition');
  await screen.findByText(/"Patient Deceased". It says: Pronounced by Dr Lee./);
  await press('Replace');
  await waitFor(async () =>
    expect(await stored(chartId)).toMatchObject({
      disposition: 'Patient Eloped',
      disposition_narrative: 'Walked off.',
    }),
  );
});

test('an allergy that others have entered meanwhile isn’t denied unasked', async () => {
  const chartId = await openActions('Dana Kowalski');
  await press(/^Patient Disposition/);
  await press(/^Treated & Released/);
  await choose('radio', /^NKDA/);
  const change = backend.serviceClient().from('charts').update({ allergies: 'Penicillin' });
  await change.eq('id', chartId).throwOnError();
  // The phone hasn't heard of the colleague's change yet.
  await press('Set Disposition');
  await screen.findByText(/Allergies: Penicillin/);
  await press('Cancel');
  expect((await stored(chartId)).allergies).toBe('Penicillin');
});

test('a transfer that others have asked for meanwhile keeps their reason', async () => {
  const chartId = await openActions('Priya Raman');
  await drafts.keep(
    entryKey('transfer', chartId),
    JSON.stringify({ changes: { reason: 'X-ray' }, before: { reason: '' } }),
  );
  await press(/^Request Facility Transfer/);
  await screen.findByText('X-ray');
  const request = { transfer_requested: true, transfer_reason: 'Fever', transfer_notes: 'Bed 4' };
  await backend.serviceClient().from('charts').update(request).eq('id', chartId).throwOnError();
  await press('Submit Transfer Request');
  await screen.findByText(/Reason for Transfer: Fever/);
  await press('Cancel');
  expect(await stored(chartId)).toMatchObject(request);
  await press('Submit Transfer Request');
  await press('Save mine');
  await waitFor(() => expect(screen.queryByText('Submit Transfer Request')).toBeNull());
  expect(await stored(chartId)).toMatchObject({ ...request, transfer_reason: 'X-ray' });
});

test('notes of a transfer that are taken back after a lost answer don’t stay', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  const earlier = { transfer_requested: false, transfer_reason: 'Fever', transfer_notes: null };
  await backend.serviceClient().from('charts').update(earlier).eq('id', chartId).throwOnError();
  await openScreen('owen@sentrova.test', 'TransferRequest', { chartId, isActive: false });
  const writeNotes = async (notes: string) => {
    await press(/^Notes/);
    await type('Transfer Notes', notes);
    await press('Save');
    await button('Submit Transfer Request');
  };
  await writeNotes('Needs a crane');
  const comeBack = loseSignalAfter('charts');
  await press('Submit Transfer Request');
  await screen.findByText(/Can.t reach the server/, {}, { timeout: 5_000 });
  await press('OK');
  await writeNotes('');
  comeBack();
  await press('Submit Transfer Request');
  await waitFor(() => expect(screen.queryByText('Submit Transfer Request')).toBeNull());
  const onlyTyped = { transfer_requested: true, transfer_reason: null, transfer_notes: null };
  expect(await stored(chartId)).toMatchObject(onlyTyped);
});

test('a transfer that others have asked for anew isn’t cancelled in place of the one that was read', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  const store = (patch: object) =>
    backend.serviceClient().from('charts').update(patch).eq('id', chartId).throwOnError();
  await store({ transfer_requested: true, transfer_reason: 'X-ray' });
  await openScreen('owen@sentrova.test', 'TransferRequest', { chartId, isActive: true });
  await screen.findByText('X-ray');
  const anew = { transfer_requested: true, transfer_reason: 'Fever' };
  await store(anew);
  // The phone hasn't heard of the colleague's change yet.
  await press('Cancel Transfer Request');
  await screen.findByText(/It says: Fever/);
  await press('Keep it');
  expect(await stored(chartId)).toMatchObject(anew);
  await store({ transfer_reason: null });
  await press('Cancel Transfer Request');
  await screen.findByText(/No reason was given/);
  await press('Keep it');
  expect((await stored(chartId)).transfer_requested).toBe(true);
  await store({ transfer_requested: false });
  await screen.findByText('Somebody has cancelled this transfer request.');
});

test('a transport that others have arranged meanwhile is told before it is replaced', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  await openScreen('owen@sentrova.test', 'PendingTransportDetail', { chartId });
  await type('Destination Hospital', 'Bellevue');
  const transport = { transport_level: 'bls', offsite_transport_destination: 'Mount Sinai' };
  await backend.serviceClient().from('charts').update(transport).eq('id', chartId).throwOnError();
  await press('Save');
  await screen.findByText(/Destination Hospital: Mount Sinai/);
  await press('Cancel');
  expect(await stored(chartId)).toMatchObject(transport);
});

test('whoever still has a form open over a completed chart is told so, and not asked whose words stay', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  await openScreen('owen@sentrova.test', 'PendingTransportDetail', { chartId });
  await type('Destination Hospital', 'Bellevue');
  const save = await button('Save');
  const theirs = { chart_status: 'completed', offsite_transport_destination: 'Mount Sinai' };
  await backend.serviceClient().from('charts').update(theirs).eq('id', chartId).throwOnError();
  // The phone hasn't heard of the colleague's change yet.
  fireEvent.press(save);
  await screen.findByText('Could not save transport details');
  expect(await stored(chartId)).toMatchObject(theirs);
  const open = { chart_status: 'in_progress' };
  await backend.serviceClient().from('charts').update(open).eq('id', chartId).throwOnError();
});

test('a chart is tied to a call, and let go again', async () => {
  const chartId = await openActions('Jordan Dale');
  const { reference_event } = await stored(chartId);
  const { data: call } = await backend
    .serviceClient()
    .from('cad_incidents')
    .insert({ event_id: reference_event!, bubble_id: 'a-legacy-call', call_type: 'Seizure at the stage' })
    .select()
    .single()
    .throwOnError();

  await press(/^Link CAD Incident/);
  fireEvent.changeText(await screen.findByPlaceholderText('Search incidents...'), 'SEIZURE');
  fireEvent.press(await screen.findByText('Seizure at the stage'));
  await seeRow('Link CAD Incident', 'Linked to a dispatch record — tap to change');
  expect((await stored(chartId)).linked_incident).toBe(call.id);

  await press(/^Link CAD Incident/);
  await press('Remove incident link');
  await waitFor(async () => expect((await stored(chartId)).linked_incident).toBeNull());
});

test('a finger that comes down while a new call pushes the others away ties the chart to none', async () => {
  const chartId = await openActions('Jordan Dale');
  const { reference_event } = await stored(chartId);
  await press(/^Link CAD Incident/);
  await screen.findByPlaceholderText('Search incidents...');
  const touch = () => ({ x: 200, y: 400, at: performance.now() });
  await waitFor(() => expect(isStrayTouch(touch())).toBe(false));
  const early = touch();
  const call = { event_id: reference_event!, call_type: 'Fall from the stage' };
  await backend.serviceClient().from('cad_incidents').insert(call).throwOnError();
  await screen.findByText('Fall from the stage');
  expect(isStrayTouch(early)).toBe(true);
});

test('who was taken to a hospital is listed with where to and by whom', async () => {
  const { reference_event } = await stored(await chartIdOf(backend, 'Rosa Lindgren'));
  await openScreen('owen@sentrova.test', 'HospitalTransportList', { eventId: reference_event! });
  await screen.findByText('Rosa Lindgren');
  for (const text of ['71', 'Female', 'Fainting', 'BLS', 'City EMS', 'Queens General'])
    expect(screen.getAllByText(text)).not.toHaveLength(0);
  expect(screen.getAllByText(/^\w{3} \d+, \d\d:\d\d [A-Z]{3,4}$/)).not.toHaveLength(0);
});

test('on a phone whose clock is behind nobody leaves before they came', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  const intake_time = new Date(Date.now() - 60_000).toISOString();
  const anew = { intake_time, disposition: null, disposition_at: null, discharge_time: null };
  await backend.serviceClient().from('charts').update(anew).eq('id', chartId).throwOnError();
  await openActions('Jordan Dale');
  await seeRow('Patient Disposition', 'Pending');
  const rightNow = Date.now;
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => rightNow() - 4 * 60_000);
  try {
    await press(/^Patient Disposition/);
    await press(/^Treated & Released/);
    await press('Set Disposition');
    await waitFor(async () => expect((await stored(chartId)).disposition).toBe('Treated & Released'));
  } finally {
    clock.mockRestore();
  }
  const { disposition_at } = await stored(chartId);
  expect(Date.parse(disposition_at!)).toBeGreaterThanOrEqual(Date.parse(intake_time));
});

test('who comes back after leaving is in care again unless a colleague knows better, and leaves anew', async () => {
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  const [disposition_at, disposition_narrative] = [new Date().toISOString(), 'Left by the east gate.'];
  const eloped = { disposition: 'Patient Eloped', disposition_at, discharge_time: disposition_at };
  const write = (columns: object) =>
    backend.serviceClient().from('charts').update(columns).eq('id', chartId).throwOnError();
  await write({ ...eloped, disposition_narrative });
  await openActions('Marcus Feld');
  await seeRow('Patient Disposition', 'Patient Eloped');
  await press(/^Patient Disposition/);
  await press('Patient Is Still Here');
  await write({ disposition: 'Transported to Hospital' });
  await press('Remove');
  await screen.findByText('Somebody else has since changed this. Please try again.');
  await press('OK');
  expect(await stored(chartId)).toMatchObject({ disposition: 'Transported to Hospital' });
  await press('Patient Is Still Here');
  await screen.findByText(/^This removes "Transported to Hospital"/);
  await press('Remove');
  await seeRow('Patient Disposition', 'Pending');
  const gone = { disposition: null, disposition_at: null, disposition_set_by: null, discharge_time: null };
  expect(await stored(chartId)).toMatchObject({ ...gone, disposition_narrative });

  await press(/^Patient Disposition/);
  await press(/^Patient Eloped/);
  expect(await screen.findByLabelText('Narrative')).toHaveDisplayValue('');
});

test('a refusal from paper of the same evening keeps its picked time while the reason is typed', async () => {
  const chartId = await chartIdOf(backend, 'Dana Kowalski');
  const intake = new Date(Date.now() - 4 * 3_600_000);
  const anew = { intake_time: intake.toISOString(), disposition: null, disposition_at: null };
  await backend.serviceClient().from('charts').update(anew).eq('id', chartId).throwOnError();
  await openScreen('maya@sentrova.test', 'DispositionDetail', { chartId, key: 'REFUSED_TRANSPORT' });
  await press(/^Time of Refusal/);
  const hour = utcToZonedWallTime(new Date(intake.getTime() + 3_600_000), 'America/New_York').getHours();
  await press(`Hour ${pad2(hour)}`);
  await press('Confirm');
  await type('Reason for Declining', 'Feels fine');
  await press('Set Disposition');
  await waitFor(async () => expect((await stored(chartId)).disposition).toBe('Refused Hospitalization'));
  const { disposition_at } = await stored(chartId);
  expect(Date.parse(disposition_at!)).toBeLessThan(Date.now() - 2 * 3_600_000);
});

test('whoever may have left before their vitals or a day after them has left on the day that is chosen', async () => {
  const service = backend.serviceClient();
  const chartId = await chartIdOf(backend, 'Rosa Lindgren');
  const zone = 'America/New_York';
  const today = utcToZonedWallTime(new Date(), zone);
  const threeDaysAgo = (hour: number, minute: number) =>
    new Date(today.getFullYear(), today.getMonth(), today.getDate() - 3, hour, minute);
  const at = (hour: number, minute: number) => zonedWallTimeToUtc(threeDaysAgo(hour, minute), zone);
  const noneYet = { chart_status: 'in_progress', disposition: null, disposition_at: null };
  const anew = { ...noneYet, intake_time: at(10, 0).toISOString() };
  await service.from('charts').update(anew).eq('id', chartId).throwOnError();
  await service.from('chart_vitals').delete().eq('chart_id', chartId).throwOnError();
  await service.from('chart_treatments').delete().eq('chart_id', chartId).throwOnError();
  const vitals = { chart_id: chartId, heart_rate: 80, recorded_at: at(12, 30).toISOString() };
  await service.from('chart_vitals').insert(vitals).throwOnError();

  await openScreen('owen@sentrova.test', 'DispositionDetail', { chartId, key: 'DISCHARGE' });
  await press(/^Discharge Time/);
  expect(screen.queryByText(BEFORE_LAST_CARE)).toBeNull();
  await press('Hour 10');
  await press('Minute 40');
  await press('Confirm');
  await screen.findByText('Which 10:40?');
  await press(formatDay(at(10, 40), 'Mon, Jan 5', zone));
  await screen.findByText(BEFORE_LAST_CARE);
  await press('Set Disposition');
  await waitFor(async () => expect((await stored(chartId)).disposition).toBe('Treated & Released'));
  const { disposition_at } = await stored(chartId);
  expect(Math.floor(Date.parse(disposition_at!) / 60_000)).toBe(at(10, 40).getTime() / 60_000);
});

test('whoever refused care and came back leaves now, and not at the time of the refusal', async () => {
  const chartId = await chartIdOf(backend, 'Priya Raman');
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
  const refused = { disposition: 'Refused Care', disposition_at: minutesAgo(100), discharge_time: null };
  const chart = { ...refused, intake_time: minutesAgo(110), disposition_narrative: null };
  await backend.serviceClient().from('charts').update(chart).eq('id', chartId).throwOnError();
  const vitals = { chart_id: chartId, systolic_bp: 84, diastolic_bp: 52, recorded_at: minutesAgo(5) };
  await backend.serviceClient().from('chart_vitals').insert(vitals).throwOnError();
  // Whoever corrects the refusal sees its time.
  await openScreen('maya@sentrova.test', 'DispositionDetail', { chartId, key: 'REFUSED_CARE' });
  await button(/^Time of Refusal/);
  await screen.findByText(BEFORE_LAST_CARE);
  screen.unmount();
  await openScreen('maya@sentrova.test', 'DispositionDetail', { chartId, key: 'ELOPED' });
  await choose('radio', 'Altered');
  await type('Narrative', 'Walked off again.');
  await choose('checkbox', 'Security');
  await press('Set Disposition');
  await waitFor(async () => expect((await stored(chartId)).disposition).toBe('Patient Eloped'));
  const { disposition_at } = await stored(chartId);
  expect(Date.parse(disposition_at!)).toBeGreaterThan(Date.parse(vitals.recorded_at));
});

test('in a chart that is written days later each entry follows the last', async () => {
  const service = backend.serviceClient();
  const chartId = await chartIdOf(backend, 'Lena Ortiz');
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
  const [intake_time, performed_at] = [hoursAgo(50), hoursAgo(49)];
  await service.from('charts').update({ intake_time }).eq('id', chartId).throwOnError();
  await service.from('chart_vitals').delete().eq('chart_id', chartId).throwOnError();
  await service.from('chart_treatments').delete().eq('chart_id', chartId).throwOnError();
  const access = { chart_id: chartId, treatment_type: 'iv_inserted', iv_site: 'Left AC', performed_at };
  await service.from('chart_treatments').insert(access).throwOnError();

  await openScreen('maya@sentrova.test', 'AddVital', { chartId, _heartRate: '81' });
  await press('Save Vitals');
  await waitFor(() => expect(screen.queryByText('Add Vitals')).toBeNull());
  screen.unmount();
  await openScreen('maya@sentrova.test', 'AddTreatment', { chartId, preselectedType: 'medication' });
  await press(/^Route/);
  await choose('radio', 'IV');
  await press(/^Left AC/);
  await press('Save Treatment');
  await screen.findByText('Choose the medication, or name it in the notes.');
  await press(/^Medication/);
  await type('Search by name...', 'zofran');
  await press(/^Ondansetron/);
  await press('Save Treatment');
  await waitFor(() => expect(screen.queryByText('Treatment Details')).toBeNull());
  screen.unmount();
  await openScreen('maya@sentrova.test', 'DispositionDetail', { chartId, key: 'REFUSED_TRANSPORT' });
  await type('Reason for Declining', 'Feels fine');
  await press('Set Disposition');
  await waitFor(async () => expect((await stored(chartId)).disposition).toBe('Refused Hospitalization'));

  const ofChart = { chart_id: chartId };
  const { data: vitals } = await service
    .from('chart_vitals')
    .select()
    .match({ ...ofChart, heart_rate: 81 });
  const { data: drugs } = await service
    .from('chart_treatments')
    .select()
    .match({ ...ofChart, treatment_type: 'medication' });
  const times = [vitals![0]!.recorded_at, drugs![0]!.performed_at, (await stored(chartId)).disposition_at!];
  expect(times.map(Date.parse)).toEqual(times.map(() => Date.parse(performed_at)));
});
