/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { MAYA } from '@/testing/people';

import {
  createFieldChart,
  fetchFieldChart,
  finishedFieldCharts,
  newFieldChartIds,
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

test('a chart that was sent twice is one patient, as they were entered last', async () => {
  const call = await newCall('twice');
  const ids = newFieldChartIds();
  const patient = { ...call, userId: MAYA, patientFirstName: 'Milo', patientAge: '0' };
  await createFieldChart(patient, ids);
  const chart = await createFieldChart({ ...patient, patientLastName: 'Quist' }, ids);
  expect(chart).toMatchObject({ patientRecord: 'Milo Quist', slug: expect.stringMatching(/^MRN-/) });
  expect(await fetchFieldChart(call)).toEqual(chart);
  expect(await readChart(chart.id)).toMatchObject({ minor: true, is_alert: null, search_name: 'milo quist' });
  const { count } = await service
    .from('patients')
    .select('id', { count: 'exact', head: true })
    .eq('bubble_id', ids.patientBubble);
  expect(count).toBe(1);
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

  await service
    .from('charts')
    .update({ patient_care_team: [], discharge_time: new Date().toISOString() })
    .eq('id', id)
    .throwOnError();
  await expect(updateFieldChart(id, { treatmentNotes: 'Sling' })).rejects.toThrow(/no longer with your unit/);
  expect(await fetchFieldChart(call)).toBeNull();
});

test('a chart that is done stands beside the next one, for whoever cared for its patient', async () => {
  const call = await newCall('done');
  const { id } = await createFieldChart({ ...call, userId: MAYA, patientName: 'Milo Quist' });
  const discharge_time = new Date().toISOString();
  await service.from('charts').update({ discharge_time }).eq('id', id).throwOnError();
  expect(await finishedFieldCharts(call).load()).toMatchObject([{ id, patientRecord: 'Milo Quist' }]);
});
