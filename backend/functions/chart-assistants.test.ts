import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
let maya: SupabaseClient;

beforeAll(async () => {
  backend = await startTestBackend();
  maya = await backend.signedIn('maya@sentrova.test');
});
afterAll(() => backend.stop());

test.each([
  ['ankel sprain', 'injured', 'Ankle sprain', ['high', 'medium']],
  ['can not breathe, asthma attack', 'sick', 'Asthma attack', ['high', 'medium']],
  ['strok', 'sick', 'Stroke', ['high']],
  ['qqqq', 'sick', null, ['low']],
])('"%s" (%s) is %s', async (text, patient_type, match, confidence) => {
  const { data } = await maya.functions.invoke('classify-complaint', { body: { text, patient_type } });
  expect(data.match).toBe(match);
  expect(confidence).toContain(data.confidence);
});

test('whoever names a complaint is offered no other with the same word', async () => {
  const body = { text: 'stroke', patient_type: 'sick' };
  const { data } = await maya.functions.invoke('classify-complaint', { body });
  expect(data).toMatchObject({ match: 'Stroke', alternatives: [] });
});

test('a chart is checked by rules, and nobody pretends to have heard a recording', async () => {
  const ask = async (action: string, payload: object) =>
    maya.functions.invoke('chart-ai-assist', { body: { action, payload } });
  const at = (minute: number) => `2026-06-06T12:${minute}:00Z`;
  const chartSnapshot = {
    chiefComplaint: 'Headache',
    patientAge: 0,
    allergies: 'NKDA',
    triageLevel: 'green',
    vitals: [{ recordedAt: at(10), heartRate: 80 }],
    treatments: [{ performedAt: at(20), treatmentType: 'medication', medName: 'Aspirin' }],
  };
  const { blockers, warnings } = (await ask('check_completion', { chartSnapshot })).data;
  expect(blockers).toEqual([]);
  expect(warnings.map(({ field }: { field: string }) => field)).toEqual([
    'medication_dose',
    'vitals_after_medication',
  ]);
  const { error } = await ask('transcribe_and_clean', { audioBase64: 'eA==', mimeType: 'audio/mp4' });
  expect(error.context.status).toBe(501);
});
