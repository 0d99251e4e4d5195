import type { SupabaseClient } from '@supabase/supabase-js';

import { GRACE, MAYA } from '../../src/testing/people';
import { Firm } from './firm';

let firm: Firm;
let maya: SupabaseClient;
let grace: SupabaseClient;
let service: SupabaseClient;
beforeAll(async () => {
  firm = await Firm.open();
  maya = await firm.signedIn('maya@sentrova.test');
  grace = await firm.signedIn('grace@sentrova.test');
  service = firm.serviceClient();
});
afterAll(() => firm.close());

/** Adds a patient's chart with Maya and Grace on the care team. `held` is a query that locks the chart. */
async function takeIn(fields: object = {}): Promise<{ chartId: string; held: string }> {
  const chart = { patient_record: 'Kim Ode', created_by: MAYA, patient_care_team: [MAYA, GRACE], ...fields };
  const { data } = await maya.from('charts').insert(chart).select('id').single().throwOnError();
  return { chartId: data.id, held: `select from public.charts where id = '${data.id}' for no key update` };
}

async function give(chartId: string): Promise<string> {
  const dose = { treatment_type: 'medication', med_name: 'Morphine', med_dose: '40' };
  const { data } = await maya
    .from('chart_treatments')
    .insert({ chart_id: chartId, performed_at: '2026-06-06T20:05:00Z', ...dose })
    .select('id')
    .single()
    .throwOnError();
  return data.id;
}

const faults = (answers: { error: { message: string } | null }[]) =>
  answers.map(({ error }) => error?.message);

async function cardOf(chartId: string) {
  const { data } = await service.from('chart_cards').select().eq('id', chartId).single().throwOnError();
  return data as Record<string, unknown>;
}

test('each of several who write in a chart at once finds their line in its notes', async () => {
  const { chartId, held } = await takeIn();
  const doses = [await give(chartId), await give(chartId)];
  const note = (p_text: string, p_treatment_id?: string) => ({ p_chart_id: chartId, p_text, p_treatment_id });
  const answers = await firm.meet(held, [
    () => maya.rpc('append_treatment_note', note('First dose', doses[0])),
    () => grace.rpc('append_treatment_note', note('Second dose', doses[1])),
    () => maya.from('chart_treatments').update({ med_dose: '4' }).eq('id', doses[0]),
    () => grace.from('chart_vitals').insert({ chart_id: chartId, recorded_at: new Date(), spo2: 98 }),
    () => maya.from('charts').update({ seat_label: 'A 7' }).eq('id', chartId),
  ]);
  expect(faults(answers)).toEqual([undefined, undefined, undefined, undefined, undefined]);
  const { data } = await service
    .from('charts')
    .select('treatment_notes')
    .eq('id', chartId)
    .single()
    .throwOnError();
  expect(data.treatment_notes.split('\n').sort()).toEqual([
    expect.stringMatching(/^Correction by Maya Torres: Morphine 4 /),
    'First dose',
    'Second dose',
  ]);
});

test('a card knows of the discharge, of the treatment and of the guardian, whoever came last', async () => {
  const { chartId, held } = await takeIn({ patient_age: '15' });
  const { data: request } = await maya
    .from('guardian_authorizations')
    .insert({ chart_id: chartId, guardian_name: 'Joan' })
    .select('id')
    .single()
    .throwOnError();
  const answers = await firm.meet(held, [
    () =>
      maya
        .from('charts')
        .update({ discharge_time: new Date(), disposition: 'Treated & Released' })
        .eq('id', chartId),
    () =>
      grace
        .from('chart_treatments')
        .insert({ chart_id: chartId, performed_at: new Date(), treatment_type: 'oxygen' }),
    () => grace.from('guardian_authorizations').update({ status: 'withdrawn' }).eq('id', request.id),
  ]);
  expect(faults(answers)).toEqual([undefined, undefined, undefined]);
  expect(await cardOf(chartId)).toMatchObject({
    discharge_time: expect.any(String) as string,
    trigger_treatments: ['oxygen'],
    guardian: { status: 'withdrawn' },
  });
});

test('a guardian who answers while a colleague writes down what they said is heard once', async () => {
  const { chartId, held } = await takeIn({ patient_age: '15' });
  const { data: request } = await maya
    .from('guardian_authorizations')
    .insert({ chart_id: chartId, guardian_name: 'Joan' })
    .select('id')
    .single()
    .throwOnError();
  const { data: token } = await maya.rpc('guardian_link_token', { p_request_id: request.id }).throwOnError();
  const answer = { p_guardian_name: 'Joan', p_relationship: 'Parent', p_treatment: true, p_transport: true };
  const spoken = {
    status: 'completed',
    completion_method: 'verbal',
    authorize_treatment: false,
    authorize_transport: false,
    signature_data: 'data:,x',
  };
  const answers = await firm.meet<{ error: { message: string } | null }>(held, [
    () =>
      service.rpc('answer_guardian_request', {
        p_token: token,
        ...answer,
        p_custody_contact: '',
        p_signature_data: 'x',
      }),
    () => grace.from('guardian_authorizations').update(spoken).eq('id', request.id),
  ]);
  expect(faults(answers)).toEqual([undefined, expect.stringMatching('has already answered')]);
  expect(await cardOf(chartId)).toMatchObject({ guardian: { status: 'completed', treatment: true } });
});

test('what is documented while a colleague completes the chart is refused, and not lost silently', async () => {
  const { chartId, held } = await takeIn({ disposition: 'Treated & Released' });
  const answers = await firm.meet(held, [
    () => maya.from('charts').update({ chart_status: 'completed' }).eq('id', chartId),
    () => grace.from('chart_vitals').insert({ chart_id: chartId, recorded_at: new Date(), spo2: 98 }),
  ]);
  expect(faults(answers)).toEqual([undefined, expect.stringMatching('This chart is completed')]);
});
