/** @jest-environment ./src/testing/withBackend.ts */
import { queries } from '@/services/data/reads';
import * as supabaseData from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { GRACE, MAYA } from '@/testing/people';

import { addToCareTeam } from './careTeam';
import {
  completeChartNative,
  createChartNative,
  fetchChartById,
  reopenChart,
  requestChartDeletion,
  resubmitRevisionNative,
  saveChartText,
  TEXT_CHANGED,
  updateChart,
  type ChartIntake,
} from './chart';
import { ChartMayBeThere, createChartOnce } from './createOnce';
import { createFastTrackChart } from './fastTrack';
import {
  createGuardianAuthRow,
  fetchLatestGuardianAuth,
  guardianLinkToken,
  recordGuardianVerbalConsent,
  recordGuardianWaiver,
  requestGuardianAuth,
  withdrawGuardianAuth,
  type GuardianAuthorization,
} from './guardians';
import { receivePatient } from './handOff';
import { appendProtocolEvent, endProtocolSession, startProtocolSession } from './protocolSessions';
import { chartRecord } from './reads';
import { evaluateGuardianRequirement } from './rules/guardianRequirement';
import { addSignature } from './signatures';
import { appendSmartExpansion, resolveExpansionTemplate } from './smartExpansion';
import { addTreatment, fetchTreatmentsForChart, updateTreatment, type TreatmentFields } from './treatments';
import { addVital, fetchVitalsForChart, updateVital } from './vitals';

/**
 * One instant shared by the records below, so stored times can be compared as text. fetchChartById
 * gives it back in this form with milliseconds, while the event cards print it as
 * 2026-06-06T14:05:00Z.
 */
const AT = '2026-06-06T14:05:00.000Z';
/**
 * Builds a fixed, valid UUID by padding the number to 12 digits: ID(7) ends in 000000000007.
 * Sending again with the same number means the same record. Rows outlive the test that made them,
 * so take an unused number for a new record.
 */
const ID = (number: number) => `c0000000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/**
 * Prepares and inspects rows directly, beside the functions under test, which act for whoever
 * signed in last.
 */
const service = backend.serviceClient();
/**
 * The account's id as signIn returns it. Treatments and completions name Maya by this, while care
 * teams and shifts name her by MAYA. It has no value before beforeAll has run, so read it inside
 * tests, not in a test.each table.
 */
let maya: string;

// The tests share this event and these two shifts. throwOnError makes a failed insert stop here,
// instead of showing up later as a puzzling failure in some test.
beforeAll(async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  await service.from('events').insert({ bubble_id: 'fair', event_name: 'Fair' }).throwOnError();
  const shift = { event: 'fair', status: 'Assigned' };
  await service
    .from('shifts')
    .insert([
      { ...shift, bubble_id: 'fair-1', provider: MAYA },
      { ...shift, bubble_id: 'fair-2', provider: GRACE },
    ])
    .throwOnError();
  // Maya stays signed in from test to test. A test that signs in somebody else has to sign her in
  // again at its end.
  maya = await signIn('maya@sentrova.test');
});

/**
 * The given fields are spread last, so they win over these defaults, and an explicit null replaces
 * a default too.
 */
const intake = (fields: Partial<ChartIntake> = {}): ChartIntake => ({
  patient_record: 'Kim Ode',
  search_name: 'kim ode',
  intake_time: AT,
  intake_provider: MAYA,
  patient_care_team: [MAYA],
  reference_event: 'fair',
  ...fields,
});
/**
 * Passes no id, so each call makes a separate chart, unlike the tests that send one chart twice
 * under a fixed ID.
 */
const takeIn = async (fields?: Partial<ChartIntake>) => (await createChartNative(intake(fields))).id;
const complete = (chartId: string) => completeChartNative(chartId, maya);

test('what is sent twice is there once', async () => {
  const chart = intake({ patient_age: 0, triage_level: null, is_alert: null });
  // The ids are fixed, which is how the server can recognise a repeated record. With fresh ids,
  // each round would add another vital, treatment and signature.
  const send = async () => {
    await createChartNative(chart, ID(1));
    await addVital(ID(1), { recordedAt: AT, heartRate: 150 }, null, ID(2));
    await addTreatment(ID(1), { performedAt: AT, treatmentType: 'otc', otcName: 'Aspirin' }, maya, ID(3));
    await addSignature(ID(1), { sigType: 'patient', refusedToSign: true, statement: 'I refuse' }, ID(4));
  };
  await send();
  await send();
  // A colleague completes the chart before the phone tries again.
  await service.from('charts').update({ chart_status: 'completed' }).eq('id', ID(1)).throwOnError();
  // The first two rounds met an open chart. This one meets a completed chart and must still
  // succeed, because what it sends is already stored.
  await send();
  // A heart rate of 150 is what the vital already holds, so this repeat resolves although the
  // chart is completed. The 90 in the next line would be a real change and is refused.
  await updateVital(ID(2), { heartRate: 150 });
  await expect(updateVital(ID(2), { heartRate: 90 })).rejects.toThrow('This chart is completed');

  const record = await chartRecord(ID(1)).load();
  // A baby's age of 0 isn't a missing age, and a question that nobody has asked isn't answered with "no".
  expect(record?.chart).toMatchObject({ patientAge: 0, minor: true, triageLevel: null, isAlert: null });
  // toEqual on a list with one element also fails on a duplicate, so this proves that three rounds
  // left one vital. The reading that was never taken comes back as null, not 0.
  expect(record?.vitals).toEqual([expect.objectContaining({ id: ID(2), heartRate: 150, spo2: null })]);
  expect(record?.treatments).toEqual([expect.objectContaining({ id: ID(3), performerName: 'Maya Torres' })]);
  expect(record?.signatures).toEqual([expect.objectContaining({ id: ID(4), statement: 'I refuse' })]);
});

test('a chart that any earlier try may have made holds what was corrected since', async () => {
  const [first, corrected] = [intake({ allergies: 'NKDA' }), intake({ allergies: 'Penicillin' })];
  await createChartNative(first, ID(5));
  // The third argument lists the intakes that earlier tries may have sent under this id. The chart
  // found there holds 'NKDA' from the first one, and the corrected 'Penicillin' has to replace it.
  await createChartOnce(corrected, ID(5), [first, corrected]);
  expect((await fetchChartById(ID(5)))?.allergies).toBe('Penicillin');

  // First nobody can tell whether the chart exists. Then only the answers get lost, and the chart is found.
  const line = jest.spyOn(global, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  // With each request failing, neither the insert nor a look at the chart gets an answer.
  // ChartMayBeThere tells the caller that the chart may exist, which a plain failure would not.
  await expect(createChartOnce(intake(), ID(6))).rejects.toThrow(ChartMayBeThere);
  line.mockRestore();
  loseAnswer('charts', 3);
  await createChartOnce(intake(), ID(6));
  // A date that the server refuses is a definite answer, so its own message, which quotes 'never',
  // must reach the caller instead of ChartMayBeThere.
  await expect(createChartOnce(intake({ patient_dob: 'never' }), ID(7))).rejects.toThrow('never');
});

test('a correction changes only what it says, and who gave a treatment stays', async () => {
  const chartId = await takeIn();
  const { id } = await addVital(chartId, { recordedAt: AT, temperature: 101, heartRate: 80 });
  await updateVital(id, { heartRate: 90 });
  // An explicit null clears a reading, while a field left out stays as it is. So 101 becomes null,
  // 97 is added, and the heart rate keeps the 90 from the line before.
  await updateVital(id, { temperature: null, spo2: 97 });
  expect(await fetchVitalsForChart(chartId)).toMatchObject([{ heartRate: 90, temperature: null, spo2: 97 }]);

  const dose = {
    performedAt: AT,
    treatmentType: 'medication',
    medName: 'Morphine',
    medDose: '4',
    medDoseUnit: 'mg',
  };
  const given = await addTreatment(chartId, dose, maya);
  await updateTreatment(given.id, { medDose: '2' });
  // The account can't be deleted while it is named as the giver of a treatment. Otherwise the
  // chart would lose who gave the dose.
  expect((await service.auth.admin.deleteUser(maya)).error).not.toBeNull();
  expect(await fetchTreatmentsForChart(chartId)).toMatchObject([
    { medDose: '2', medDoseUnit: 'mg', performedBy: maya },
  ]);
  // A time without a single reading is no vital. 23514 is Postgres's code for a violated check
  // constraint, so the database itself refuses the row.
  await expect(addVital(chartId, { recordedAt: AT })).rejects.toMatchObject({ code: '23514' });
});

test('an imported chart reads with its patient’s name and its own intake time', async () => {
  // An imported chart holds such an id in patient_record where a chart made here holds the name.
  // Patient 1 gets a row below and patient 2 doesn't, so both outcomes of the lookup are covered.
  const patient = (number: number) => `1700000000009x${number}`;
  await service
    .from('patients')
    .insert({ bubble_id: patient(1), first_name: 'Pat', last_name: 'Lee', age: 40 })
    .throwOnError();
  // The intake time is given only inside the raw import data, so reading it back proves that it is
  // taken from there.
  const imported = { patient_care_team: [MAYA], raw_bubble_data: { intake_time: AT } };
  await service
    .from('charts')
    .insert([
      { ...imported, id: ID(10), patient_record: patient(1) },
      { ...imported, id: ID(11), patient_record: patient(2), raw_bubble_data: { intake_time: 5 } },
    ])
    .throwOnError();
  // The chart row has neither a name nor an age. 'Pat Lee' and 40 come from the patient's row.
  expect(await fetchChartById(ID(10))).toMatchObject({
    patientRecord: 'Pat Lee',
    patientAge: 40,
    intakeTime: AT,
  });
  // The patient has no row, so a placeholder stands in for the name. The number 5 is no time text
  // and reads as null instead of as some wrong date.
  expect(await fetchChartById(ID(11))).toMatchObject({ patientRecord: 'Unknown patient', intakeTime: null });
  expect(await fetchChartById(ID(999))).toBeNull();
  // An update that matches no chart has to fail. Otherwise the user would believe that the
  // allergies were saved.
  await expect(updateChart(ID(999), { allergies: 'NKDA' })).rejects.toThrow('Save was blocked');

  // The chart must not load without the patient's name: a form would store the text that shows in its place.
  await backend.fault({ kind: 'refuse', path: '/rest/v1/patients' });
  await expect(fetchChartById(ID(10))).rejects.toBeTruthy();
  const record = chartRecord(ID(10));
  // The refusal is over by now, so this load succeeds. The whole record goes into the cache first,
  // so that take has a loaded chart to work against.
  queries.setQueryData(record.name, await record.load());
  const { data } = await service.from('charts').select().eq('id', ID(10)).single().throwOnError();
  const row = { ...data, raw_bubble_data: null };
  // A change event carries the bare row, where patient_record is the patient's id, and here the
  // raw data is gone as well. take has to decline it with false, or the id could show as the name.
  expect(record.take!({ table: 'charts', event: 'UPDATE', row, old: {} })).toBe(false);
});

// {x} puts in a field and {x? text} keeps its text only if the field has a value. A gauge of '18'
// and one of '18g' both read 18g, and a missing gauge takes its 'g' along. Without medName the
// name is found in the notes, an unknown placeholder vanishes, and an oxygen flow of 0 counts as a
// value.
test.each<[template: string, fields: Partial<TreatmentFields>, sentence: string]>([
  ['IV {gauge}g{site? in {site}} at {time}', { ivGauge: '18', ivSite: 'L AC' }, 'IV 18g in L AC at TIME'],
  ['IV {gauge}g{site? in {site}} at {time}', { ivGauge: '18g' }, 'IV 18g at TIME'],
  ['IV {gauge}g{site? in {site}} at {time}.', { ivSite: 'Left AC' }, 'IV in Left AC at TIME.'],
  [
    '{med_name}{dose? {dose}}{route? {route}} at {time}.',
    { medDose: '30', medRoute: 'IV', notes: 'Via 18g Left AC\nToradol\nFor his back' },
    'Toradol 30 IV at TIME.',
  ],
  [
    '{med_name}{dose? {dose}} {nonsense}given',
    { medName: 'Morphine', medDose: '4', medDoseUnit: 'mg' },
    'Morphine 4 mg given',
  ],
  ['{lpm? {lpm} L/min}{notes? {notes}}', { oxygenLpm: 0 }, '0 L/min'],
  ['{notes}', {}, ''],
])('%s with %j reads "%s"', (template, fields, sentence) => {
  const text = resolveExpansionTemplate(template, { performedAt: AT, treatmentType: 'other', ...fields });
  // The clock time is masked before comparing, so the expected sentences needn't know how AT reads
  // in the time zone of the machine.
  expect(text.replace(/\d\d:\d\d/, 'TIME')).toBe(sentence);
});

test('notes lose nothing when two write in them', async () => {
  const chartId = await takeIn();
  const notes = async () => (await fetchChartById(chartId))?.treatmentNotes;
  const otc = { performedAt: AT, treatmentType: 'otc', otcName: 'Aspirin' };
  const { id } = await addTreatment(chartId, otc);
  // The treatment's id is the same both times, so the second call must not add the sentence again.
  // The anchored pattern below allows nothing beside one sentence.
  for (let sent = 0; sent < 2; sent++) await appendSmartExpansion(chartId, otc, id);
  const sentence = (await notes())!;
  expect(sentence).toMatch(/^Aspirin given at \d\d:\d\d\.$/);

  // The editor was opened before the treatment was given.
  const both = `Feels dizzy.\n${sentence}`;
  // The last argument is the text that the editor started from. The save goes through when the
  // notes still read like that, so a writer can't wipe out words they never saw.
  const write = (text: string, before: string) => saveChartText(chartId, 'treatment_notes', text, before);
  await expect(write('Feels dizzy.', '')).rejects.toMatchObject({ code: TEXT_CHANGED });
  expect(await notes()).toBe(sentence);
  expect(await write(both, sentence)).toBe(both);
  expect(await write('Better now.', both)).toBe('Better now.');
  // By now the notes read 'Better now.', so a save that starts from the older text is refused and
  // leaves them as they are.
  await expect(write('Feels sick.', both)).rejects.toMatchObject({ code: TEXT_CHANGED });
  expect(await notes()).toBe('Better now.');

  const { id: session } = await startProtocolSession({ chartId, protocolType: 'cardiac_arrest' });
  const step = { type: 'cpr_started', timestamp: AT, elapsedSeconds: 3 };
  // A repeated step is recorded once, as the list of events shows below. Ending the session twice
  // likewise adds its summary to the notes once, on a line of its own.
  for (let sent = 0; sent < 2; sent++) await appendProtocolEvent(session, step);
  for (let sent = 0; sent < 2; sent++) await endProtocolSession(session, 'CPR initiated.');
  const { data } = await service.from('protocol_sessions').select('events').eq('id', session).single();
  expect(data?.events).toEqual([step]);
  expect(await notes()).toBe('Better now.\nCPR initiated.');
});

test('a chart is completed once nothing is missing', async () => {
  const chartId = await takeIn();
  // Completion names one missing thing at a time: first the disposition, then the patient's
  // signature, then the witness's. The steps below supply them in that order, so each message can
  // be seen.
  await expect(complete(chartId)).rejects.toThrow('Patient disposition not set');
  await updateChart(chartId, { disposition: 'Refused Care' });
  const sign = { signatureData: 'data:image/png;base64,eA==' };
  await addSignature(chartId, { ...sign, sigType: 'patient', statement: 'I consent to medical evaluation' });
  // A signed consent to treatment is no signature for a refusal.
  await expect(complete(chartId)).rejects.toThrow('Patient signature required');
  await addSignature(chartId, { ...sign, sigType: 'patient', statement: 'I have been advised' });
  await expect(complete(chartId)).rejects.toThrow('Witness signature required');
  await addSignature(chartId, { ...sign, sigType: 'witness' });
  await complete(chartId);
  expect(await fetchChartById(chartId)).toMatchObject({ chartStatus: 'completed', chartCompletedBy: maya });

  await reopenChart(chartId);
  await service
    .from('charts')
    .update({ chart_review_revision_requested: true })
    .eq('id', chartId)
    .throwOnError();
  // The second call finds the revision already handed in and must pass without an error, since a
  // phone may repeat it after losing the answer.
  for (let sent = 0; sent < 2; sent++) await resubmitRevisionNative(chartId);
  expect(await fetchChartById(chartId)).toMatchObject({
    chartStatus: 'completed',
    chartReviewRevisionRequested: false,
  });
});

test('the server asks for a guardian exactly when the app does', async () => {
  // No expected answers are listed, because the app's own rule supplies them. The complaints
  // include near misses such as 'Sobbing child' beside 'SOB', where the two matchers could easily
  // drift apart. A change to the rule on one side needs the same change on the other.
  const cases: [complaint: string, fields?: Partial<ChartIntake>, treatment?: string][] = [
    ['Bloody nose'],
    ['Hamstring strain'],
    ['Sobbing child'],
    ['SOB'],
    ['Possible OD, found in tent'],
    ['GCS 13'],
    ['Wheezing since noon'],
    ['N/V'],
    ['Allergic reaction'],
    ['Shortness of breath'],
    ['Fainting'],
    ['ALTMEN'],
    ['DIFFBR'],
    ['Nauseous'],
    ['Threw up twice'],
    ['Keeps passing out'],
    ['Ankle sprain', { is_alert: false }],
    ['Ankle sprain', { is_alert: null }],
    ['Ankle sprain', {}, 'oxygen'],
    ['Ankle sprain', {}, 'otc'],
    ['Drunk', { patient_age: 18 }],
  ];
  for (const [complaint, fields, treatmentType] of cases) {
    // The disposition is set because completion would otherwise stop there and never reach the
    // guardian check. The case's fields come last, so an age of 18 replaces the 17.
    const chartId = await takeIn({
      patient_age: 17,
      chief_complaint: complaint,
      disposition: 'Treated & Released',
      ...fields,
    });
    if (treatmentType) await addTreatment(chartId, { performedAt: AT, treatmentType });
    const { chart, treatments } = (await chartRecord(chartId).load())!;
    const { required } = evaluateGuardianRequirement({ ...chart, treatments });
    // True stands for a refusal over the guardian. A completion that succeeds reads as false, as
    // does one refused for another reason.
    const refused = await complete(chartId).then(
      () => false,
      (error: Error) => error.message.startsWith('Guardian authorization required'),
    );
    // The complaint is compared along with the result, so that a failure says which case it was.
    expect([complaint, refused]).toEqual([complaint, required]);
  }
});

const linkOf = ({ id }: GuardianAuthorization) => guardianLinkToken(id).load();
/**
 * Answers as the guardian's page would, with nothing but the token to tell which request is meant.
 * The data is true if the answer was taken and false if the request no longer accepts one.
 */
const answer = (token: string | null) =>
  service
    .rpc('answer_guardian_request', {
      p_token: token,
      p_guardian_name: 'Joan Ode',
      p_relationship: 'Parent',
      p_treatment: true,
      p_transport: false,
      p_custody_contact: 'Aunt at the gate',
      p_signature_data: 'data:image/png;base64,eA==',
    })
    .throwOnError();

test('a guardian answers once, by the link that was sent to them', async () => {
  const chartId = await takeIn({
    patient_age: 15,
    chief_complaint: 'Drunk',
    disposition: 'Treated & Released',
  });
  const wrong = await requestGuardianAuth(chartId, '2125550100', 'Joan Ode', 'Parent');
  // Withdrawing is repeatable as well. Afterwards the link to the wrong number must be dead, which
  // the false below shows.
  for (let sent = 0; sent < 2; sent++) await withdrawGuardianAuth(wrong.id);
  expect((await answer(await linkOf(wrong))).data).toBe(false);

  const request = await requestGuardianAuth(chartId, '2125550101', 'Joan Ode', 'Parent');
  const link = await linkOf(request);
  const mails = (await (
    await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } })
  ).json()) as { to: string; link: string }[];
  // The last message went to the normalised number: 2125550101 became +12125550101. Its link
  // carries the token of this request, not that of the withdrawn one.
  expect(mails.at(-1)).toMatchObject({
    to: '+12125550101',
    link: `${backend.url}/guardian-auth?token=${link}`,
  });
  // A request that is merely pending doesn't count as an authorization. The same completion
  // succeeds further down, once the guardian has answered.
  await expect(complete(chartId)).rejects.toThrow('Guardian authorization required');
  expect((await answer(link)).data).toBe(true);
  expect((await answer(link)).data).toBe(false);
  expect(await fetchLatestGuardianAuth(chartId)).toMatchObject({
    id: request.id,
    status: 'completed',
    completionMethod: 'web',
    custodyContact: 'Aunt at the gate',
  });
  // A verbal answer doesn't overwrite what the guardian has signed.
  const verbal = {
    chartId,
    guardianName: 'Joan Ode',
    authorizeTreatment: false,
    authorizeTransport: false,
    providerSignatureDataUrl: 'data:image/png;base64,eA==',
    recordedByProfileId: ID(1),
  };
  await expect(recordGuardianVerbalConsent({ ...verbal, authId: request.id })).rejects.toThrow(
    'has already answered',
  );
  await complete(chartId);
  // Nobody can ask a guardian about a completed chart.
  await expect(createGuardianAuthRow(chartId)).rejects.toThrow('This chart is completed');
  await reopenChart(chartId);
  const call = { ...verbal, newId: ID(77), custodyContact: 'Aunt', notes: 'Called at 14:10' };
  const spoken = await recordGuardianVerbalConsent(call);
  // newId makes the call repeatable: the second one returns the same record instead of adding
  // another.
  expect(await recordGuardianVerbalConsent(call)).toEqual(spoken);
  expect(spoken).toMatchObject({ status: 'completed', custodyContact: 'Aunt — Notes: Called at 14:10' });
  // The caller passed ID(1) as the recorder, but the stored recorder is somebody else. What the
  // caller claims isn't taken over.
  expect(spoken.completionRecordedBy).not.toBe(ID(1));
  // A reason of blanks is no reason. 22023 is Postgres's code for an invalid parameter value.
  await expect(recordGuardianWaiver(chartId, ' ', ID(1))).rejects.toMatchObject({ code: '22023' });
  expect(await recordGuardianWaiver(chartId, 'Unreachable', ID(1))).toMatchObject({ status: 'waived' });
});

test('a link runs out, and a text that can’t be sent says so', async () => {
  const chartId = await takeIn({ patient_age: 15 });
  await expect(requestGuardianAuth(chartId, '1')).rejects.toThrow('Please check the phone number');
  // The request is stored before the text goes out, so the failure stays visible on the chart
  // after the error has been shown.
  expect(await fetchLatestGuardianAuth(chartId)).toMatchObject({ status: 'sms_failed' });

  const request = await createGuardianAuthRow(chartId, 'Joan Ode');
  const link = await linkOf(request);
  await service
    .from('guardian_authorizations')
    .update({ token_expires_at: new Date(Date.now() - 1000).toISOString() })
    .eq('id', request.id)
    .throwOnError();
  // The link is dead as soon as its time has passed, even though the job that marks requests as
  // expired runs only afterwards.
  expect((await answer(link)).data).toBe(false);
  await service.functions.invoke('guardian-requests-expire');
  expect(await fetchLatestGuardianAuth(chartId)).toMatchObject({ id: request.id, status: 'expired' });
});

test('a text whose answers got lost is on its way', async () => {
  const invoke = supabaseData.invokeEdgeFunction;
  const lose = jest.spyOn(supabaseData, 'invokeEdgeFunction').mockImplementation(async (...request) => {
    await invoke(...request);
    return { data: null, error: new TypeError('Network request failed') };
  });
  const request = await requestGuardianAuth(await takeIn({ patient_age: 12 }), '2125550188', 'Joan Ode');
  lose.mockRestore();
  // The caller got nothing but network errors, so the sending time can only come from looking at
  // the stored request.
  expect(request.smsSentAt).not.toBeNull();
  expect(await fetchLatestGuardianAuth(request.chartId)).toMatchObject({ id: request.id, status: 'pending' });
});

test('a fast track is one closed chart with all that was done, or none', async () => {
  const blister = intake({ patient_age: 12, chief_complaint: 'Blister', is_fast_track: true });
  const done = [
    { performedAt: AT, treatmentType: 'other', notes: 'Blister Care' },
    { performedAt: AT, treatmentType: 'otc', otcName: 'Ibuprofen', otcDose: '200 mg' },
  ];
  for (let sent = 0; sent < 2; sent++) await createFastTrackChart(blister, done, ID(20));
  const record = await chartRecord(ID(20)).load();
  expect(record?.chart).toMatchObject({
    chartStatus: 'completed',
    minor: true,
    disposition: 'Treated & Released',
  });
  const { intakeTime, dischargeTime, chartCompletedAt } = record!.chart;
  const times = [intakeTime, dischargeTime, ...record!.treatments.map((one) => one.performedAt)];
  // Intake, discharge and both treatments share one instant, so the set collapses to a single
  // entry. Any step that used its own clock would add a second one.
  expect(new Set(times).size).toBe(1);
  // The patient came on an earlier day, but the chart was completed just now.
  expect(Date.parse(chartCompletedAt!)).toBeGreaterThan(Date.now() - 60_000);
  expect(record?.treatments).toHaveLength(2);
  // Minor first aid needs no guardian's consent, so the patient's card names no treatment that does.
  const { data: card } = await supabaseData
    .getDataClient()
    .from('chart_cards')
    .select('trigger_treatments')
    .eq('id', ID(20))
    .single();
  expect(card?.trigger_treatments).toEqual([]);

  const broken = { ...blister, patient_dob: 'yesterday or so' };
  await expect(createFastTrackChart(broken, done, ID(21))).rejects.toThrow();
  // The refused date of birth must leave nothing behind, not even a chart without its treatments.
  expect(await fetchChartById(ID(21))).toBeNull();
});

test('a tent takes over a patient only when there is one', async () => {
  const tents = ['Tent', 'Large tent'].map((facility_name) => ({
    bubble_id: facility_name.toLowerCase(),
    event: 'fair',
    facility_name,
  }));
  await service.from('medical_facilities').insert(tents).throwOnError();
  const { data: call } = await service
    .from('cad_incidents')
    .insert({ event_id: 'fair', call_type: 'Fall', bubble_id: 'fall' })
    .select('id')
    .single()
    .throwOnError();
  const chartId = await takeIn({ linked_incident: 'fall' });
  const { slug, linkedIncident } = (await fetchChartById(chartId))!;
  // The intake named the incident by 'fall', and the chart holds the incident's row id instead.
  expect(linkedIncident).toBe(call.id);
  const askForDeletion = () => requestChartDeletion({ id: chartId, referenceEvent: 'fair' }, 'Maya Torres');
  await askForDeletion();
  await signIn('grace@sentrova.test');
  const ending = async () =>
    (
      await service
        .from('cad_incidents')
        .select('disposition, destination_facility')
        .eq('id', call.id)
        .single()
    ).data;
  // No chart has this number, so the incident must stay without an ending, although its id was
  // given correctly.
  expect(await receivePatient({ mrn: 'MRN-0', incidentId: call.id, facilityName: 'Tent' })).toBeNull();
  expect(await ending()).toEqual({ disposition: null, destination_facility: null });
  expect(await receivePatient({ mrn: slug, incidentId: '', facilityName: 'Tent' })).toBe(chartId);
  expect(await ending()).toEqual({ disposition: 'Transported to Medical', destination_facility: 'Tent' });
  // Taking over adds Grace behind Maya instead of replacing her, stores the tent's id rather than
  // its name, and cancels the pending request for deletion.
  expect(await fetchChartById(chartId)).toMatchObject({
    patientCareTeam: [MAYA, GRACE],
    treatmentFacility: 'tent',
    deletionStatus: null,
  });
  await askForDeletion();
  // The patient is moved to a tent that can do more.
  await receivePatient({ chartRef: chartId, facilityName: 'Large tent' });
  const isThere = { treatmentFacility: 'large tent', deletionStatus: null };
  expect(await fetchChartById(chartId)).toMatchObject(isThere);
  // The first tent's phone had no network until now. Its late report must not move the patient back.
  const takenAt = new Date(Date.now() - 600_000).toISOString();
  // The report is dated ten minutes back, before the patient reached the large tent. The order of
  // the takeovers counts, not the order in which the reports arrive.
  await receivePatient({ chartRef: chartId, facilityName: 'Tent', takenAt });
  expect(await fetchChartById(chartId)).toMatchObject(isThere);
  const beforeTheirReturn = new Date(Date.now() - 1).toISOString();
  await receivePatient({ chartRef: chartId, facilityName: 'Tent' });
  await receivePatient({ chartRef: chartId, facilityName: 'Large tent', takenAt: beforeTheirReturn });
  expect(await fetchChartById(chartId)).toMatchObject({ treatmentFacility: 'tent' });
  // The patient walks over to the large tent, and nobody scans a code.
  const beforeTheirWalk = new Date(Date.now() - 1).toISOString();
  await updateChart(chartId, { treatment_facility: 'large tent' });
  // A facility set by hand counts as a move too, so a takeover from before it comes too late.
  await receivePatient({ chartRef: chartId, facilityName: 'Tent', takenAt: beforeTheirWalk });
  expect(await fetchChartById(chartId)).toMatchObject(isThere);

  await signIn('hana@sentrova.test');
  expect(await receivePatient({ chartRef: chartId, facilityName: 'Tent' })).toBeNull();

  // During a shift, the large tent gets the name that another tent already has.
  const name = { facility_name: 'First Aid' };
  const other = { bubble_id: 'other tent', event: 'fair', ...name };
  await service.from('medical_facilities').insert(other).throwOnError();
  await service.from('medical_facilities').update(name).eq('bubble_id', 'large tent').throwOnError();
  await signIn('grace@sentrova.test');
  const HOUR_MS = 3_600_000;
  const times = {
    shift_start_date: new Date(Date.now() - HOUR_MS).toISOString(),
    shift_end_date: new Date(Date.now() + HOUR_MS).toISOString(),
  };
  // Each row holds the tent of Grace's shift, the name reported, and where the patient ends up.
  // Two tents are now called 'First Aid', so her shift decides between them. The old name 'Large
  // tent' still works for somebody on shift there, but without a shift it matches nothing. 'Tent'
  // is unambiguous and wins over her own tent.
  for (const [worksIn, facilityName, comesTo] of [
    ['large tent', 'Large tent', 'large tent'],
    ['large tent', 'First Aid', 'large tent'],
    ['other tent', 'First Aid', 'other tent'],
    ['other tent', 'Tent', 'tent'],
    ['other tent', undefined, null],
    [null, 'First Aid', expect.stringMatching(/^(large|other) tent$/)],
    [null, 'Large tent', null],
  ]) {
    const shift = { ...times, assigned_facility: worksIn };
    await service.from('shifts').update(shift).eq('bubble_id', 'fair-2').throwOnError();
    const next = await takeIn({ intake_provider: GRACE, patient_care_team: [GRACE] });
    await receivePatient({ chartRef: next, facilityName });
    const { treatmentFacility } = (await fetchChartById(next))!;
    expect([worksIn, facilityName, treatmentFacility]).toEqual([worksIn, facilityName, comesTo]);
    const log = service.from('chart_completion_log').select('subject').eq('chart_id', next);
    // The takeover is logged once, even in the rows where no tent could be determined.
    expect((await log.eq('action', 'received').throwOnError()).data).toHaveLength(1);
  }
  await signIn('maya@sentrova.test');
});

test('no two unknown patients of an event have the same name', async () => {
  const client = supabaseData.getDataClient();
  const next = async (descriptor: string) =>
    (
      await client
        .rpc('next_unknown_pseudonym', { p_event_id: 'fair', p_descriptor: descriptor })
        .throwOnError()
    ).data;
  const told = await next('Red hat');
  expect(told).toBe('Red Patient 1');
  const unknown = {
    unknown_pseudonym: told,
    patient_record: told,
    search_name: 'red patient 1',
    unknown_descriptor: 'Red hat',
  };
  // Both charts bring the same suggested name, as two phones would that asked at the same moment.
  // Asking reserves nothing, so the number has to be settled when the chart is stored.
  const charts = await Promise.all([takeIn(unknown), takeIn(unknown)]);
  const names = (await Promise.all(charts.map(fetchChartById))).map((chart) => chart?.patientRecord);
  expect(names.sort()).toEqual(['Red Patient 1', 'Red Patient 2']);
  // Counting ignores case, so 'red' continues after the two 'Red' patients with 3, while the
  // descriptor's own spelling is kept. Black has a count of its own and starts at 1.
  expect(await next('red jacket')).toBe('red Patient 3');
  expect(await next('black hoodie')).toBe('Black-Clad Patient 1');
});

test('lists know of a patient what the chart says', async () => {
  const chartId = await takeIn({ patient_age: 15, chief_complaint: 'Cut' });
  const card = async () =>
    (
      await supabaseData.getDataClient().rpc('get_event_cards', { p_event_id: 'fair' }).throwOnError()
    ).data.find((one) => (one as { id: string }).id === chartId);
  // toEqual also proves what is left out: a chart without transport, triggering treatments or a
  // guardian request has no such keys. Triage reads green although the intake named no level.
  expect(await card()).toEqual({
    id: chartId,
    name: 'Kim Ode',
    age: 15,
    complaint: 'Cut',
    triage: 'green',
    intake: '2026-06-06T14:05:00Z',
    minor: true,
    mine: true,
  });
  const { id } = await addTreatment(chartId, { performedAt: AT, treatmentType: 'suture' });
  await createGuardianAuthRow(chartId);
  await updateChart(chartId, { triage_level: 'red', pending_transport: true });
  expect(await card()).toMatchObject({
    triage: 'red',
    transport: true,
    triggers: ['suture'],
    guardian: { status: 'pending' },
  });
  await supabaseData.getDataClient().from('chart_treatments').delete().eq('id', id).throwOnError();
  await addToCareTeam(chartId, GRACE);
  // Once the suture is deleted, the key disappears altogether instead of staying as an empty list.
  expect(await card()).not.toHaveProperty('triggers');
  await service.from('charts').update({ is_deleted: true }).eq('id', chartId).throwOnError();
  expect(await card()).toBeUndefined();
});
