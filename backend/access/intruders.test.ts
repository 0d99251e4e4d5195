import type { SupabaseClient } from '@supabase/supabase-js';

import { inHours } from '../../src/testing/inHours';
import { startTestBackend, type TestBackend } from '../testing';

type Person = { id: string; auth_user_id: string; bubble_user_id: string };

let backend: TestBackend;
let service: SupabaseClient;
let maya: SupabaseClient;
let people: Record<string, Person>;

beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  maya = await backend.signedIn('maya@sentrova.test');
  const { data } = await service
    .from('users')
    .select('id, first_name, auth_user_id, bubble_user_id')
    .throwOnError();
  people = Object.fromEntries(data.map((person) => [person.first_name, person]));
});
afterAll(() => backend.stop());

const takeIn = (fields: Record<string, unknown> = {}) =>
  maya
    .from('charts')
    .insert({
      patient_record: 'Kim Ode',
      created_by: people.Maya!.bubble_user_id,
      patient_care_team: [people.Maya!.bubble_user_id],
      ...fields,
    })
    .select('id, slug')
    .single();

test('what was said about a patient stays, whoever said it first', async () => {
  const { data: chart } = await takeIn().throwOnError();
  const first = {
    p_chart_id: chart.id,
    p_member_ids: [],
    p_sender_id: null,
    p_text: '5 mg',
    p_thread_name: 'Team',
  };
  const { data } = await maya.rpc('create_chart_thread_with_first_message', first).throwOnError();
  const thread = { p_thread_id: data[0].thread_id, p_user_id: people.Maya!.auth_user_id };
  const manager = await backend.signedIn('marcus@sentrova.test');
  const refused = { code: '42501' };
  for (const person of [maya, manager]) {
    expect((await person.rpc('archive_thread_global', thread)).error).toMatchObject(refused);
  }
  await service.from('threads').update({ is_archived: true }).eq('id', thread.p_thread_id).throwOnError();
  expect((await manager.rpc('delete_thread_permanent', thread)).error).toMatchObject(refused);
});

test('nobody signs a chart for somebody else, or takes its number', async () => {
  const { data: chart } = await takeIn().throwOnError();
  const elena = people.Elena!.auth_user_id;
  const { data } = await maya
    .from('charts')
    .update({
      disposition: 'Treated & Released',
      chart_status: 'completed',
      chart_completed_by: elena,
      disposition_set_by: elena,
    })
    .eq('id', chart.id)
    .select('chart_completed_by, disposition_set_by')
    .single()
    .throwOnError();
  const self = people.Maya!.auth_user_id;
  expect(data).toEqual({ chart_completed_by: self, disposition_set_by: self });

  expect((await takeIn({ slug: 'MRN-999999' })).error).toMatchObject({ code: '42501' });
});

test('knowing a patient’s id opens no record', async () => {
  const hidden = { bubble_id: '1700000000009x000000000000000009', first_last: 'Lou Hart' };
  await service.from('patients').insert(hidden).throwOnError();
  expect((await takeIn({ patient_record: hidden.bubble_id })).error).toMatchObject({ code: '42501' });
  expect((await maya.from('patients').select().eq('bubble_id', hidden.bubble_id)).data).toEqual([]);
});

test('a shift that was called off shows no patients', async () => {
  const hana = await backend.signedIn('hana@sentrova.test');
  const event = { bubble_id: 'fair', event_name: 'Fair' };
  await service.from('events').insert(event).throwOnError();
  await service.from('charts').insert({ patient_record: 'Ash Bell', reference_event: 'fair' }).throwOnError();
  const shift = { bubble_id: 'fair-1', event: 'fair', provider: people.Hana!.bubble_user_id };
  await service
    .from('shifts')
    .insert({ ...shift, status: 'Assigned' })
    .throwOnError();
  const seen = async () =>
    (await hana.from('chart_cards').select('patient_name').eq('event_id', 'fair').throwOnError()).data;
  expect(await seen()).toHaveLength(1);
  await service.from('shifts').update({ status: 'Cancelled' }).eq('bubble_id', 'fair-1').throwOnError();
  expect(await seen()).toEqual([]);
});

test('pictures and papers lie in our storage, so that nobody else learns who opens them', async () => {
  const { data: thread } = await maya
    .rpc('find_or_create_dm', { p_other_user_id: people.Owen!.auth_user_id })
    .single<{ thread_id: string }>()
    .throwOnError();
  const id = 'a0000000-0000-4000-8000-000000000001';
  await maya
    .from('messages')
    .insert({ id, thread_id: thread.thread_id, sender_id: people.Maya!.auth_user_id, text: 'Look' })
    .throwOnError();
  const attach = (url: string) =>
    maya.from('attachments').insert({ message_id: id, url, mime_type: 'image/png', file_name: 'a.png' });
  expect((await attach('https://elsewhere.test/who-reads.png')).error).toMatchObject({ code: '42501' });
  const { publicUrl } = maya.storage.from('chat-attachments').getPublicUrl(`${id}/a.png`).data;
  expect((await attach(publicUrl.replace(backend.url, 'https://elsewhere.test'))).error).toBeNull();
  const { data } = await maya.from('attachments').select('url').eq('message_id', id).throwOnError();
  expect(data).toEqual([{ url: publicUrl }]);

  const elsewhere = 'https://elsewhere.test/who-looks.png';
  const portrait = await maya.rpc('update_my_profile', { p_updates: { avatar_url: elsewhere } });
  const paper = { type: 'CPR/BLS', issue_date: '2026-01-01', expiration_date: '2028-01-01' };
  const certificate = await maya.rpc('submit_my_training', {
    p_payload: { ...paper, attachment: elsewhere },
  });
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const channel = await sofia.rpc('create_channel', { p_name: 'Night' }).throwOnError();
  const icon = await sofia.rpc('update_channel', { p_thread_id: channel.data as string, p_icon: elsewhere });
  for (const { error } of [portrait, certificate, icon]) expect(error).toMatchObject({ code: '22023' });
});

test('when something was documented, and that the notes tell it, is for the server to say', async () => {
  const { data: chart } = await takeIn().throwOnError();
  const given = {
    chart_id: chart.id,
    performed_at: 'now',
    treatment_type: 'medication',
    med_name: 'Morphine',
  };
  const { data: treatment } = await maya
    .from('chart_treatments')
    .insert({ ...given, med_dose: '4' })
    .select('id, created_at')
    .single()
    .throwOnError();
  const note = { p_chart_id: chart.id, p_text: 'Morphine 4 mg', p_treatment_id: treatment.id };
  await maya.rpc('append_treatment_note', note).throwOnError();
  const change = (changes: object) =>
    maya.from('chart_treatments').update(changes).eq('id', treatment.id).select('created_at').single();
  const { data: changed } = await change({ is_noted: false, created_at: '2020-01-01' }).throwOnError();
  expect(changed.created_at).toBe(treatment.created_at);
  await change({ med_dose: '40' }).throwOnError();
  const { data } = await maya
    .from('charts')
    .select('treatment_notes')
    .eq('id', chart.id)
    .single()
    .throwOnError();
  expect(data.treatment_notes).toMatch('Correction');
  expect((await change({ notes: 'x'.repeat(1_000_000) })).error).toMatchObject({ code: '22001' });
});

test('crews speak for themselves: of their own call, and under their own name', async () => {
  const unit = { id: 'c0000000-0000-4000-8000-000000000001', bubble_id: 'relay-1', event_id: 'relay' };
  await service.from('events').insert({ bubble_id: 'relay', event_name: 'Relay' }).throwOnError();
  await service
    .from('cad_units')
    .insert({ ...unit, unit_id_searchable: 'CART 9', status: 'Available' })
    .throwOnError();
  const { data: calls } = await service
    .from('cad_incidents')
    .insert([
      { event_id: 'relay', call_type: 'FALL', involved_units: ['CART 9'] },
      { event_id: 'relay', call_type: 'HEAT', involved_units: ['BIKE 9'] },
    ])
    .select('id')
    .throwOnError();
  const shift = { bubble_id: 'relay-maya', event: 'relay', provider: people.Maya!.bubble_user_id };
  await service
    .from('shifts')
    .insert({ ...shift, assigned_unit: 'relay-1', status: 'In Progress', clock_in: 'now' })
    .throwOnError();

  const end = (call: { id: string }) =>
    maya.from('cad_incidents').update({ disposition: 'Patient Eloped' }).eq('id', call.id);
  expect((await end(calls[0]!)).error).toBeNull();
  expect((await end(calls[1]!)).error).toMatchObject({ code: '42501' });

  const { data: place } = await maya
    .from('cad_unit_crew_locations')
    .insert({
      unit_id: unit.id,
      bubble_user_id: people.Maya!.bubble_user_id,
      display_name: 'Marcus Hale',
      latitude: 1,
      longitude: 1,
      last_gps_update: '-infinity',
    })
    .select('display_name, last_gps_update')
    .single()
    .throwOnError();
  expect(place.display_name).toBe('Maya Torres');
  expect(Date.parse(place.last_gps_update)).toBeGreaterThan(Date.now() - 60_000);
});

test('what is refused tells nobody where others work', async () => {
  const times = { shift_start_date: inHours(900), shift_end_date: inHours(908), type: 'EMT' };
  const own = { bubble_id: 'own', provider: people.Hana!.bubble_user_id, status: 'Assigned', ...times };
  await service
    .from('shifts')
    .insert([own, { bubble_id: 'open', provider: null, status: 'Open', ...times }])
    .throwOnError();
  for (const who of ['maya', 'vera']) {
    const client = await backend.signedIn(`${who}@sentrova.test`);
    const request = { bubble_id: who, shift: 'open', requesting_provider: own.provider };
    const { error } = await client.from('shift_trade_requests').insert(request);
    expect(error).toMatchObject({ code: '42501' });
  }
});

test('nobody fills the phones of others', async () => {
  const long = 'x'.repeat(1_000_000);
  const { Maya, Owen } = people;
  const notice = {
    p_recipient_ids: [Owen!.auth_user_id],
    p_category: 'chat',
    p_title: 'Hi',
    p_body: 'there',
  };
  const thread = '7d000000-0000-4000-8000-000000000001';
  const answers = await Promise.all([
    maya.from('messages').insert({ thread_id: thread, sender_id: Maya!.auth_user_id, text: long }),
    maya.rpc('update_my_profile', { p_updates: { phone: long } }),
    maya.rpc('update_my_notification_prefs', { p_prefs: { allow_unsolicited_dms: long } }),
    maya.rpc('create_activity_notification', { ...notice, p_body: long }),
    maya.rpc('create_activity_notification', { ...notice, p_data: ['not', 'a', 'record'] }),
    takeIn({ treatment_notes: long }),
  ]);
  expect(answers.map(({ error }) => error?.code)).toEqual([
    '23514',
    '23514',
    '23514',
    '22023',
    '22023',
    '22001',
  ]);
  expect((await maya.rpc('create_activity_notification', notice)).error).toBeNull();
});

test('times and places that can’t be are refused where they are entered', async () => {
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const dario = await backend.signedIn('dario@sentrova.test');
  const shift = { bubble_id: 'backwards', shift_start_date: '2030-01-02', shift_end_date: '2030-01-01' };
  const answers = await Promise.all([
    sofia.from('shifts').insert(shift),
    sofia.from('venues').insert({ bubble_id: 'mars', time_zone: 'Mars/Base' }),
    // Postgres knows this one, but phones don't.
    sofia.from('venues').insert({ bubble_id: 'short', time_zone: 'EDT' }),
    sofia.from('events').insert({ bubble_id: 'short', time_zone: 'EDT' }),
    dario.from('incident_locations').insert({ name: 'Gate', lat: 'NaN', lng: 0 }),
    sofia.from('events').insert({ bubble_id: 'forever', end_date: 'infinity' }),
    sofia.from('events').insert({ bubble_id: 'novel', event_name: 'x'.repeat(1_000_000) }),
    // Phones can't show a year with five digits.
    sofia.from('events').insert({ bubble_id: 'someday', end_date: '99999-01-01' }),
    maya
      .from('availability_blocks')
      .insert({ user_id: people.Maya!.id, starts_at: 'now', ends_at: 'infinity' }),
  ]);
  expect(answers.map(({ error }) => error?.code)).toEqual([
    '23514',
    '22023',
    '23514',
    '23514',
    '23514',
    '23514',
    '23514',
    '23514',
    '23514',
  ]);
  expect((await sofia.from('events').insert({ bubble_id: 'no-zone-yet' })).error).toBeNull();

  const { data: units } = await dario
    .from('cad_units')
    .update({ last_gps_update: '2999-01-01' })
    .neq('bubble_id', '')
    .select('last_gps_update')
    .throwOnError();
  expect(Date.parse(units[0]!.last_gps_update)).toBeLessThanOrEqual(Date.now());
});

test('hours that are sent twice count once, and only for who can have worked them', async () => {
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const ago = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
  const ended = ago(1);
  const enter = (name: string, began: string) =>
    sofia.rpc('timesheet_create_for_user', {
      p_contractor_user_id: people[name]!.auth_user_id,
      p_type: 'admin',
      p_task: null,
      p_time_start: began,
      p_time_end: ended,
    });
  const began = ago(3);
  const [first, second] = await Promise.all([enter('Elena', began), enter('Elena', began)]);
  expect(first.data).toMatchObject({ ok: true });
  expect(second.data).toEqual(first.data);
  expect((await enter('Vera', began)).error?.message).toMatch('no longer exists');
  expect((await enter('Elena', ago(9000))).error?.message).toMatch('longer than a week');
  expect((await enter('Elena', '-infinity')).error?.message).toMatch('longer than a week');
});
