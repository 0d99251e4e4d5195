/** @jest-environment ./src/testing/withBackend.ts */
import { updateChart } from '@/api/charts/chart';
import { queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { HANA, MAYA } from '@/testing/people';

import {
  createFieldChart,
  fetchJoinedChart,
  fieldChart,
  finishedFieldCharts,
  newFieldChartIds,
  patientsOfCall,
  updateFieldChart,
} from './fieldChart';

const service = backend.serviceClient();

const readChart = async (id: string) =>
  (await service.from('charts').select().eq('id', id).single().throwOnError()).data;

/** An event and a call of its own for each test. */
async function newCall(name: string) {
  await service.from('events').insert({ bubble_id: name, event_name: name }).throwOnError();
  const { data } = await service
    .from('cad_incidents')
    .insert({ event_id: name, incident_num: 1, call_type: 'FALL', status: 'Pending' })
    .select('id')
    .single()
    .throwOnError();
  return { eventId: name, incidentId: data.id, unitIdSearchable: 'CART 9' };
}

beforeAll(() => signIn('maya@sentrova.test'));

test('a chart that was sent twice is one patient, with what others have written since', async () => {
  const call = await newCall('twice');
  const ids = newFieldChartIds();
  const name = { patientFirstName: 'Milo', patientLastName: 'Quist' };
  const intakeTime = '2026-06-14T08:00:00+00:00';
  const patient = { ...call, userId: MAYA, ...name, patientAge: '0', intakeTime };
  loseAnswer('patients', 2);
  const { id } = await createFieldChart(patient, ids);
  await service.from('charts').update({ chief_complaint: 'Heat' }).eq('id', id).throwOnError();
  // After a restart only the chart's own id is known.
  const chart = await createFieldChart(patient, newFieldChartIds(ids.chart));
  expect(chart).toMatchObject({
    wristbandId: ids.wristband,
    patientRecord: 'Milo Quist',
    slug: expect.stringMatching(/^MRN-/),
  });
  expect(await fieldChart(call).load()).toEqual({ ...chart, isOneOfSeveral: false });
  expect(await readChart(chart.id)).toMatchObject({
    minor: true,
    is_alert: null,
    triage_level: null,
    intake_time: intakeTime,
    search_name: 'milo quist',
  });
  const { count } = await service
    .from('patients')
    .select('id', { count: 'exact', head: true })
    .eq('first_last', 'Milo Quist');
  expect(count).toBe(1);
});

test('a crew goes on with its own patient, and once a tent has them, with the other one', async () => {
  const call = await newCall('two patients');
  const ada = await createFieldChart({ ...call, userId: MAYA, patientName: 'Ada Ode' });
  const { name, load } = fieldChart(call);
  queries.setQueryData(name, ada);
  const bo = await createFieldChart({ ...call, userId: MAYA, patientName: 'Bo Ode' });
  expect(await load()).toMatchObject({ id: ada.id });
  await updateChart(ada.id, { treatment_facility: 'tent' });
  expect(await load()).toMatchObject({ id: bo.id, isInTent: false });
});

test('a second unit on the call finds the patient whom the first one has charted', async () => {
  const call = await newCall('intercept');
  const { id } = await createFieldChart({ ...call, userId: MAYA, patientName: 'Ben Ode' });
  const second = { ...call, unitIdSearchable: 'MEDIC 9' };
  expect(await fieldChart(second).load()).toBeNull();
  expect(await patientsOfCall(second).load()).toMatchObject([{ id, name: 'Ben Ode' }]);
  expect(await fetchJoinedChart(second, MAYA)).toMatchObject({ id, patientRecord: 'Ben Ode' });
  expect(await fetchJoinedChart(second, HANA)).toBeNull();
  // The next patient whom the second unit brings must not get this patient's code.
  await updateChart(id, { treatment_facility: 'tent' });
  expect(await fetchJoinedChart(second, MAYA)).toBeNull();
});

test('of two calls for one patient, the crew sent to the one that goes on finds them there', async () => {
  const call = await newCall('reported twice');
  const { id } = await createFieldChart({ ...call, userId: MAYA, patientName: 'Ben Ode' });
  const { data: other } = await service
    .from('cad_incidents')
    .insert({ event_id: call.eventId, incident_num: 2, bubble_id: 'goes-on' })
    .select('id')
    .single()
    .throwOnError();
  await updateChart(id, { linked_incident: 'goes-on' });
  const patients = (incidentId: string) => patientsOfCall({ ...call, incidentId }).load();
  expect(await patients(other.id)).toMatchObject([{ id, name: 'Ben Ode' }]);
  expect(await patients(call.incidentId)).toEqual([]);
  expect(await fetchJoinedChart({ ...call, incidentId: other.id }, MAYA)).toMatchObject({ id });
  // The unit that has the patient keeps the patient's code.
  expect(await fieldChart(call).load()).toMatchObject({ id });
});

test('a unit that gets another call sign keeps its call and its patients', async () => {
  const call = await newCall('renamed');
  const { data: earlier } = await service
    .from('cad_incidents')
    .insert({ event_id: call.eventId, incident_num: 2 })
    .select('id')
    .single()
    .throwOnError();
  const before = { ...call, incidentId: earlier.id };
  const waiting = await createFieldChart({ ...before, userId: MAYA, patientName: 'Ada Ode' });
  const { id } = await createFieldChart({ ...call, userId: MAYA, patientName: 'Ben Ode' });
  const onCall = { status: 'On Scene', active_incident_id: call.incidentId, event_id: call.eventId };
  const unit = { ...onCall, bubble_id: 'misspelt', unit_id_searchable: call.unitIdSearchable };
  await service.from('cad_units').insert(unit).throwOnError();
  const unitIdSearchable = 'CART 10';
  await service
    .from('cad_units')
    .update({ unit_id_searchable: unitIdSearchable })
    .eq('bubble_id', 'misspelt');
  expect(await fieldChart({ ...call, unitIdSearchable }).load()).toMatchObject({ id });
  expect(await fieldChart({ ...before, unitIdSearchable }).load()).toMatchObject({ id: waiting.id });
  const incident = service.from('cad_incidents').select('involved_units').eq('id', call.incidentId);
  expect((await incident.single()).data).toEqual({ involved_units: [unitIdSearchable] });
});

test('of a unit and a tent with one name, the one that gets another takes only its own crew’s patients along', async () => {
  const call = await newCall('entered twice');
  const { id } = await createFieldChart({ ...call, userId: MAYA, patientName: 'Ben Ode' });
  const units = ['first', 'tent-ghost-second'].map((bubble_id) => ({
    bubble_id,
    event_id: call.eventId,
    unit_id_searchable: call.unitIdSearchable,
  }));
  await service.from('cad_units').insert(units).throwOnError();
  const shift = { bubble_id: 'on the first', event: call.eventId, provider: MAYA, assigned_unit: 'first' };
  await service.from('shifts').insert(shift).throwOnError();
  const rename = (unit: string, unit_id_searchable: string) =>
    service.from('cad_units').update({ unit_id_searchable }).eq('bubble_id', unit).throwOnError();

  await rename('tent-ghost-second', 'CART 11');
  expect(await fieldChart(call).load()).toMatchObject({ id });
  await rename('tent-ghost-second', call.unitIdSearchable);
  await rename('first', 'CART 12');
  expect(await fieldChart({ ...call, unitIdSearchable: 'CART 12' }).load()).toMatchObject({ id });
});

test('an age that the unit corrects stands against the date of birth', async () => {
  const call = await newCall('age');
  const patient = { patientAge: '17', patientDob: `${new Date().getFullYear() - 18}-12-31` };
  const { id } = await createFieldChart({ ...call, userId: MAYA, ...patient });
  await updateFieldChart(id, { patientAge: '34' });
  expect(await readChart(id)).toMatchObject({ patient_age: '34', patient_dob: null, minor: false });
});

test('the unit changes only what it names, also to nothing, and hears when the patient has gone', async () => {
  const call = await newCall('edits');
  const { id } = await createFieldChart({
    ...call,
    userId: MAYA,
    chiefComplaint: 'FALL',
    treatmentNotes: 'Splint',
    patientName: 'Ana de la Cruz',
  });
  await service.from('charts').update({ general_impression: 'Seen in the tent' }).eq('id', id).throwOnError();
  await updateFieldChart(id, { treatmentNotes: '', patientName: '' });
  expect(await readChart(id)).toMatchObject({
    treatment_notes: null,
    general_impression: 'Seen in the tent',
    chief_complaint: 'FALL',
    patient_record: 'Unknown patient',
  });

  // Somebody who goes on with a chart doesn't want it deleted, so the request to delete it ends.
  await service.from('charts').update({ deletion_status: 'pending' }).eq('id', id).throwOnError();
  await updateFieldChart(id, { treatmentNotes: 'Wrap' }, await readChart(id));
  expect(await readChart(id)).toMatchObject({ treatment_notes: 'Wrap', deletion_status: null });
  await service
    .from('charts')
    .update({ patient_care_team: [], discharge_time: new Date().toISOString() })
    .eq('id', id)
    .throwOnError();
  await expect(updateFieldChart(id, { treatmentNotes: 'Sling' })).rejects.toThrow(/no longer with your unit/);
  expect(await fieldChart(call).load()).toBeNull();
});

test('a chart that is done stands beside the next one, for whoever cared for its patient', async () => {
  const call = await newCall('done');
  const { id } = await createFieldChart({ ...call, userId: MAYA, patientName: 'Milo Quist' });
  const discharge_time = new Date().toISOString();
  await service.from('charts').update({ discharge_time }).eq('id', id).throwOnError();
  expect(await finishedFieldCharts(call).load()).toMatchObject([{ id, patientRecord: 'Milo Quist' }]);
});
