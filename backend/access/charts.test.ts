import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
let service: SupabaseClient;
let ids: Record<string, string>;
let accounts: Record<string, string>;
const clients = new Map<string, Promise<SupabaseClient>>();

beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  const { data } = await service
    .from('users')
    .select('first_name, auth_user_id, bubble_user_id')
    .throwOnError();
  ids = Object.fromEntries(data.map((person) => [person.first_name, person.bubble_user_id]));
  accounts = Object.fromEntries(data.map((person) => [person.first_name, person.auth_user_id]));
  await service.from('events').insert({ bubble_id: 'fair', event_name: 'Fair' }).throwOnError();
  const shift = { event: 'fair', status: 'Assigned' };
  await service
    .from('shifts')
    .insert([
      { ...shift, bubble_id: 'fair-1', provider: ids.Grace },
      { ...shift, bubble_id: 'fair-2', provider: ids.Maya },
      { ...shift, bubble_id: 'fair-3', provider: ids.Uma },
      { ...shift, bubble_id: 'fair-4', provider: ids.Vera },
    ])
    .throwOnError();
});
afterAll(() => backend.stop());

/** By first name; each signs in once. */
function as(name: string): Promise<SupabaseClient> {
  const client =
    clients.get(name) ??
    (name === 'Nobody'
      ? Promise.resolve(backend.client())
      : backend.signedIn(`${name.toLowerCase()}@sentrova.test`));
  clients.set(name, client);
  return client;
}

/** A patient of Maya's at the fair. */
async function takeIn(fields: Record<string, unknown> = {}): Promise<string> {
  const { data } = await (
    await as('Maya')
  )
    .from('charts')
    .insert({
      patient_record: 'Kim Ode',
      created_by: ids.Maya,
      patient_care_team: [ids.Maya],
      reference_event: 'fair',
      ...fields,
    })
    .select('id')
    .single()
    .throwOnError();
  return data.id;
}

const vital = (chart_id: string) => ({ chart_id, recorded_at: '2026-06-06T12:00:00Z', heart_rate: 80 });

async function rightsOf(name: string, chartId: string): Promise<string> {
  const client = await as(name);
  const answers = await Promise.all([
    client.from('chart_cards').select('id').eq('id', chartId),
    client.from('charts').select('id').eq('id', chartId),
    client.from('chart_vitals').select('id').eq('chart_id', chartId),
    client.from('charts').update({ seat_label: name }).eq('id', chartId).select('id'),
    client.from('chart_vitals').insert(vital(chartId)).select('id'),
  ]);
  const words = ['card', 'chart', 'vitals', 'edits', 'adds'];
  return words.filter((_, index) => (answers[index]!.data?.length ?? 0) > 0).join(' ');
}

test.each([
  ['Maya', 'card chart vitals edits adds', 'is on the care team'],
  ['Elena', 'card chart vitals edits adds', 'decides on charts'],
  ['Owen', 'card chart vitals', 'checks charts'],
  ['Grace', 'card', 'documents patients at this event'],
  ['Dario', 'card', 'dispatches'],
  ['Hana', '', 'documents patients elsewhere'],
  ['Uma', '', 'works there, but documents nobody'],
  ['Vera', '', 'is a client'],
  ['Nobody', '', 'has no account'],
])('%s gets at a patient: "%s", since this person %s', async (name, rights) => {
  const chartId = await takeIn();
  await service.from('chart_vitals').insert(vital(chartId)).throwOnError();
  expect(await rightsOf(name, chartId)).toBe(rights);
});

test('who may document patients at the event joins first, others are refused, and it is logged', async () => {
  const chartId = await takeIn();
  await service.from('chart_vitals').insert(vital(chartId)).throwOnError();
  const join = async (name: string, whom = name) =>
    (await as(name)).rpc('join_care_team', { p_chart_id: chartId, p_bubble_user_id: ids[whom] });
  for (const name of ['Hana', 'Dario', 'Uma', 'Vera']) {
    expect((await join(name)).error).toMatchObject({ code: '42501' });
  }
  expect((await join('Grace', 'Hana')).error).toMatchObject({ code: '42501' });
  await Promise.all([join('Grace'), join('Grace')]);
  expect(await rightsOf('Grace', chartId)).toBe('card chart vitals edits adds');
  expect((await join('Grace', 'Hana')).error).toBeNull();
  expect((await join('Grace', 'Vera')).error).toMatchObject({ code: '42501' });

  const { data } = await (
    await as('Owen')
  )
    .from('charts')
    .select('patient_care_team')
    .eq('id', chartId)
    .single();
  expect(data?.patient_care_team).toEqual([ids.Maya, ids.Grace, ids.Hana]);
  const log = await (
    await as('Owen')
  )
    .from('chart_completion_log')
    .select('actor_id, subject')
    .eq('chart_id', chartId);
  expect(log.data).toEqual([
    { actor_id: accounts.Grace, subject: ids.Grace },
    { actor_id: accounts.Grace, subject: ids.Hana },
  ]);
});

test('a completed chart stays as it is until somebody opens it again', async () => {
  const chartId = await takeIn();
  const maya = await as('Maya');
  const { data: set } = await maya
    .from('chart_vitals')
    .insert(vital(chartId))
    .select()
    .single()
    .throwOnError();
  const patch = (changes: object) => maya.from('charts').update(changes).eq('id', chartId);
  await patch({ disposition: 'Treated & Released' }).throwOnError();
  await patch({ chart_status: 'completed', chart_completed_at: '2001-01-01' }).throwOnError();
  const closed = await maya.from('charts').select('chart_completed_at').eq('id', chartId).single();
  expect(Date.parse(closed.data?.chart_completed_at)).toBeGreaterThan(Date.now() - 60_000);

  const refused = await Promise.all([
    patch({ treatment_notes: 'Ice' }),
    patch({ chart_status: 'in_progress', treatment_notes: 'Ice' }),
    maya.from('chart_vitals').insert(vital(chartId)),
    maya.from('chart_vitals').update({ heart_rate: 60 }).eq('id', set.id),
    maya.from('chart_vitals').delete().eq('id', set.id),
    maya.from('chart_signatures').insert({ chart_id: chartId, sig_type: 'witness' }),
  ]);
  for (const { error } of refused) expect(error?.message).toMatch('This chart is completed');
  // The answer to the first try may have got lost.
  await patch({ chart_status: 'completed' }).throwOnError();

  // Whoever checks charts may open them again, and is on the care team from then on.
  const owen = await as('Owen');
  await owen.from('charts').update({ chart_status: 'in_progress' }).eq('id', chartId).throwOnError();
  await owen.from('charts').update({ treatment_notes: 'Ice' }).eq('id', chartId).throwOnError();
  const { data: log } = await owen
    .from('chart_completion_log')
    .select('action, actor_id')
    .eq('chart_id', chartId)
    .order('created_at');
  expect(log).toEqual([
    { action: 'completed', actor_id: accounts.Maya },
    { action: 'reopened', actor_id: accounts.Owen },
  ]);
});

test('a deletion is asked for once and decided once, from level 5 on', async () => {
  const chartId = await takeIn();
  const body = { chart_id: chartId, event_id: 'fair', requester_name: 'Maya' };
  const ask = async (name: string) => (await as(name)).functions.invoke('request-chart-deletion', { body });
  expect((await ask('Grace')).error).not.toBeNull();
  for (const { error } of [await ask('Maya'), await ask('Maya')]) expect(error).toBeNull();
  const notices = await service.from('app_notifications').select('user_id').eq('data->>chartId', chartId);
  const told = notices.data!.map(({ user_id }) => user_id);
  expect(told).toContain(accounts.Elena);
  expect(told).toHaveLength(new Set(told).size);

  const decide = async (name: string, changes: object) =>
    (await as(name)).from('charts').update(changes).eq('id', chartId).select('deletion_approved_by');
  const approval = { is_deleted: true, deletion_status: 'approved', deletion_approved_by: accounts.Maya };
  expect((await decide('Maya', approval)).error).toMatchObject({ code: '42501' });
  expect((await decide('Owen', approval)).error).toMatchObject({ code: '42501' });
  expect((await decide('Elena', approval)).data).toEqual([{ deletion_approved_by: accounts.Elena }]);
  expect((await decide('Marcus', { deletion_status: 'rejected' })).error?.message).toMatch('Nobody asks');
  const { data: cards } = await (await as('Elena')).from('chart_cards').select().eq('id', chartId);
  expect(cards).toEqual([]);
});

test('files open with their chart', async () => {
  const chartId = await takeIn();
  const path = `charts/${chartId}/photo_1.jpg`;
  const upload = async (name: string, to = path) =>
    (await as(name)).storage.from('chart-attachments').upload(to, new Blob(['x'], { type: 'image/jpeg' }));
  expect((await upload('Grace')).error).not.toBeNull();
  expect((await upload('Maya', 'elsewhere.jpg')).error).not.toBeNull();
  expect((await upload('Maya')).error).toBeNull();
  const open = async (name: string) =>
    (await (await as(name)).storage.from('chart-attachments').createSignedUrl(path, 60)).error === null;
  expect([await open('Maya'), await open('Owen'), await open('Grace'), await open('Vera')]).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test('one band, one patient', async () => {
  const first = await takeIn({ wristband_id: 'W1' });
  const second = await takeIn();
  const band = async () => (await as('Maya')).from('charts').update({ wristband_id: 'W1' }).eq('id', second);
  expect((await band()).error).toMatchObject({ code: '23505' });
  await (
    await as('Maya')
  )
    .from('charts')
    .update({ discharge_time: new Date().toISOString() })
    .eq('id', first)
    .throwOnError();
  expect((await band()).error).toBeNull();
});

test('the archive is for who checks charts', async () => {
  await service.from('sv3_charts').upsert({ bubble_id: 'old', patient_name: 'Lou Hart' }).throwOnError();
  const seen = async (name: string) =>
    (await (await as(name)).from('sv3_charts').select('bubble_id').eq('bubble_id', 'old')).data;
  expect(await seen('Owen')).toHaveLength(1);
  for (const name of ['Maya', 'Dario', 'Vera']) expect(await seen(name)).toEqual([]);
});

test('a crew writes in the chart that its other member began in the field, until the patient is handed over', async () => {
  const unit = {
    bubble_id: 'cart-9',
    event_id: 'fair',
    unit_id_searchable: 'CART 9',
    crew_1: ids.Maya,
    crew_2: ids.Hana,
  };
  await service.from('cad_units').insert(unit).throwOnError();
  const field = { arrival_method: 'field_contact', transport_unit_id: 'CART 9', patient_age: '15' };
  const chartId = await takeIn(field);
  const write = async () =>
    (await as('Hana'))
      .from('charts')
      .update({ general_impression: 'Pale' })
      .eq('id', chartId)
      .select('minor');
  expect((await write()).data).toEqual([{ minor: true }]);
  await (
    await as('Maya')
  )
    .from('charts')
    .update({ discharge_time: new Date().toISOString() })
    .eq('id', chartId);
  expect((await write()).data).toEqual([]);
});
