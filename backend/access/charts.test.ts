import { randomUUID } from 'node:crypto';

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

/** The client of the person with this first name, who signs in only once. */
function as(name: string): Promise<SupabaseClient> {
  const client =
    clients.get(name) ??
    (name === 'Nobody'
      ? Promise.resolve(backend.client())
      : backend.signedIn(`${name.toLowerCase()}@sentrova.test`));
  clients.set(name, client);
  return client;
}

/** Adds a chart for a patient whom Maya treats at the fair. */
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
  ['Sofia', 'card', 'schedules'],
  ['Hana', '', 'documents patients elsewhere'],
  ['Ruben', '', 'is a senior, but recruits'],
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
  // Completing a chart again is no error: the answer to the first attempt may have got lost.
  await patch({ chart_status: 'completed' }).throwOnError();

  // People who check charts may open a completed chart again, and are on its care team from then on.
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
  expect((await decide('Marcus', { deletion_status: 'rejected' })).error?.message).toMatch(
    'This deletion request is closed',
  );
  const { data: cards } = await (await as('Elena')).from('chart_cards').select().eq('id', chartId);
  expect(cards).toEqual([]);

  // Nobody approves their own request, but they can take it back.
  const ofElena = { p_chart_id: await takeIn() };
  const elena = await as('Elena');
  await elena.rpc('ask_for_chart_deletion', ofElena).throwOnError();
  const decideOwn = (deletion_status: string) =>
    elena.from('charts').update({ deletion_status }).eq('id', ofElena.p_chart_id).select('is_deleted');
  expect((await decideOwn('approved')).error?.message).toBe("You can't approve your own deletion request.");
  expect((await decideOwn('rejected')).data).toEqual([{ is_deleted: false }]);

  // Asking to delete a chart that doesn't exist is refused.
  const ofNobody = { p_chart_id: randomUUID() };
  expect((await (await as('Owen')).rpc('ask_for_chart_deletion', ofNobody)).error).toMatchObject({
    code: '42501',
  });

  // Senior staff who can't read charts otherwise see the charts whose deletion they decide on, also after their decision.
  const mistaken = await takeIn();
  await (await as('Maya')).rpc('ask_for_chart_deletion', { p_chart_id: mistaken }).throwOnError();
  const sees = async (name: string) =>
    (await (await as(name)).from('charts').select('deletion_status').eq('id', mistaken)).data;
  expect(await sees('Sofia')).toEqual([{ deletion_status: 'pending' }]);
  const sofia = await as('Sofia');
  expect((await sofia.from('charts').update({ allergies: 'None' }).eq('id', mistaken)).error?.code).toBe(
    '42501',
  );
  await sofia
    .from('charts')
    .update({ deletion_status: 'rejected' })
    .eq('id', mistaken)
    .select('id')
    .throwOnError();
  expect([await sees('Sofia'), await sees('Ruben')]).toEqual([[{ deletion_status: 'rejected' }], []]);
  const mine = service.from('app_notifications').select('title, body').eq('user_id', accounts.Maya!);
  const words = expect.stringMatching(/^Sofia \w+ wants to keep chart MRN-\d+$/) as string;
  expect((await mine.eq('data->>chartId', mistaken)).data).toEqual([
    { title: 'Chart not deleted', body: words },
  ]);
});

test('a chart in which anybody goes on is no longer up for deletion, also who has asked for it', async () => {
  const chartId = await takeIn({ patient_care_team: [ids.Maya, ids.Grace] });
  const enter = async (name: string, record: object) =>
    (await as(name)).from('chart_vitals').upsert(record, { ignoreDuplicates: true }).throwOnError();
  const write = async (name: string, allergies: string) =>
    (await as(name)).from('charts').update({ allergies }).eq('id', chartId).throwOnError();
  const known = { ...vital(chartId), id: randomUUID() };
  const correct = async (name: string, heart_rate: number) =>
    (await as(name)).from('chart_vitals').update({ heart_rate }).eq('id', known.id).throwOnError();
  const ask = async () =>
    (await as('Maya')).rpc('ask_for_chart_deletion', { p_chart_id: chartId }).throwOnError();
  const status = async () => {
    const { data } = await service.from('charts').select('deletion_status').eq('id', chartId).single();
    const { data: open } = await (await as('Maya')).rpc('get_my_open_charts').throwOnError();
    return [data!.deletion_status, (open as { id: string }[]).some(({ id }) => id === chartId)];
  };
  await enter('Grace', known);
  for (const [name, rate] of [
    ['Maya', 82],
    ['Grace', 84],
  ] as const) {
    const added = { ...vital(chartId), id: randomUUID() };
    for (const goOn of [
      () => enter(name, added),
      () => write(name, `Nuts, latex ${rate}`),
      () => correct(name, rate),
    ]) {
      await ask();
      expect(await status()).toEqual(['pending', false]);
      await goOn();
      expect(await status()).toEqual([null, true]);
      // An entry that is only sent again, unchanged, doesn't end the new deletion request.
      await ask();
      await goOn();
      expect(await status()).toEqual(['pending', false]);
    }
  }
});

test('a completed chart can be joined until its event has ended', async () => {
  const chartId = await takeIn({ disposition: 'Treated & Released', chart_status: 'completed' });
  await service.from('charts').update({ chart_status: 'completed' }).eq('id', chartId).throwOnError();
  const ends = (hours: number) =>
    service
      .from('events')
      .update({ end_date: new Date(Date.now() + hours * 3_600_000).toISOString() })
      .eq('bubble_id', 'fair')
      .throwOnError();
  const join = async () =>
    (await as('Grace')).rpc('join_care_team', { p_chart_id: chartId, p_bubble_user_id: ids.Grace });
  await ends(-1);
  expect((await join()).error).toMatchObject({ code: '42501' });
  await ends(1);
  expect((await join()).error).toBeNull();
});

test('only who treats a minor gets the link with which the guardian answers', async () => {
  const chartId = await takeIn({ patient_age: '15' });
  const maya = await as('Maya');
  const { data: request } = await maya
    .from('guardian_authorizations')
    .insert({ chart_id: chartId })
    .select('id')
    .single()
    .throwOnError();
  const linkFor = async (name: string) =>
    (await (await as(name)).rpc('guardian_link_token', { p_request_id: request.id })).data;
  expect(await linkFor('Maya')).toMatch(/^\w{48}$/);
  // Owen checks charts, so he sees the request, but not the guardian's link.
  const owen = await as('Owen');
  expect(await linkFor('Owen')).toBeNull();
  const read = (columns: string) =>
    owen.from('guardian_authorizations').select(columns).eq('chart_id', chartId);
  expect((await read('status')).data).toHaveLength(1);
  expect((await read('sms_link_token')).error).toMatchObject({ code: '42501' });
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
  const maya = await as('Maya');
  const change = (id: string, fields: object) =>
    maya.from('charts').update(fields).eq('id', id).select('wristband_id, discharge_time').single();
  const leave = (id: string) => change(id, { discharge_time: new Date().toISOString() });
  const comeBack = async (id: string) => (await change(id, { discharge_time: null })).data;
  const band = { wristband_id: 'W1' };
  expect((await change(second, band)).error).toMatchObject({ code: '23505' });
  await leave(first);
  expect(await comeBack(first)).toEqual({ ...band, discharge_time: null });
  await leave(first);
  expect((await change(second, band)).error).toBeNull();
  expect(await comeBack(first)).toEqual({ wristband_id: null, discharge_time: null });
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

test('no chart goes by another one’s id, where conversations and hand-offs would find it', async () => {
  const victim = await takeIn();
  const grace = await as('Grace');
  const decoy = { patient_record: 'Nobody', reference_event: 'fair', bubble_id: victim };
  const own = { created_by: ids.Grace, patient_care_team: [ids.Grace] };
  const answers = [
    await grace.from('charts').insert({ ...decoy, ...own }),
    await grace.rpc('create_fast_track_chart', { p_id: crypto.randomUUID(), p_chart: decoy }),
    // A patient whose legacy id is another patient's name would turn that patient's charts into imported ones.
    await grace.from('patients').insert({ bubble_id: 'Kim Ode', created_by: ids.Grace }),
  ];
  for (const { error } of answers) expect(error?.code).toBe('23514');
});

test('everybody signs for themselves, and a client is on no care team', async () => {
  const chartId = await takeIn({ patient_care_team: [ids.Maya, ids.Vera] });
  const maya = await as('Maya');
  const { Elena, Maya, Vera } = accounts;
  const add = async (table: string, row: object, column: string) => {
    const { data, error } = await maya
      .from(table)
      .insert({ chart_id: chartId, ...row })
      .select(column)
      .single<Record<string, unknown>>();
    return error ? error.code : data[column];
  };
  const dose = { treatment_type: 'medication', performed_at: '2026-06-06T12:00:00Z' };
  expect([
    await add('chart_vitals', { ...vital(chartId), recorded_by: Elena }, 'recorded_by'),
    await add('chart_signatures', { sig_type: 'witness', entered_by: Elena }, 'entered_by'),
    await add('protocol_sessions', { protocol_type: 'cardiac_arrest', scribe_id: Elena }, 'scribe_id'),
    await add('chart_treatments', { ...dose, performed_by: Elena, entered_by: Elena }, 'entered_by'),
    await add('chart_treatments', { ...dose, performed_by: Vera }, 'performed_by'),
  ]).toEqual([Maya, Maya, Maya, Maya, '42501']);
  const { data } = await maya.from('charts').select('patient_care_team').eq('id', chartId).single();
  expect(data?.patient_care_team).toEqual([ids.Maya]);

  // Whoever changes the disposition is recorded as having set it.
  const decide = async (name: string, disposition: string) =>
    (await as(name))
      .from('charts')
      .update({ disposition })
      .eq('id', chartId)
      .select('disposition_set_by')
      .single();
  await decide('Maya', 'Treated & Released');
  expect((await decide('Elena', 'Refused Care')).data).toEqual({ disposition_set_by: Elena });
});

test('a minor’s guardian can’t be left out by what a phone says', async () => {
  const maya = await as('Maya');
  const complete = (id: string) =>
    maya.from('charts').update({ chart_status: 'completed' }).eq('id', id).select('id');
  const child = { patient_age: '15', disposition: 'Treated & Released' };
  const refused = { message: expect.stringMatching('Guardian authorization required') as string };

  const sick = await takeIn({ ...child, chief_complaint: 'Vomiting' });
  await maya.from('charts').update({ minor: false }).eq('id', sick).throwOnError();
  expect((await complete(sick)).error).toMatchObject(refused);
  const { data: request } = await maya
    .from('guardian_authorizations')
    .insert({ chart_id: sick })
    .select('id')
    .single()
    .throwOnError();
  const empty = { status: 'completed', completion_method: 'verbal' };
  const consent = await maya.from('guardian_authorizations').update(empty).eq('id', request.id);
  expect(consent.error?.message).toMatch("isn't complete");

  // A minor's chart with nothing but first aid can be completed without a guardian's consent.
  const blister = await takeIn({ ...child, chief_complaint: 'Blister', is_fast_track: true });
  const treat = (treatment_type: string) =>
    maya
      .from('chart_treatments')
      .insert({ chart_id: blister, performed_at: '2026-06-06T12:00:00Z', treatment_type })
      .throwOnError();
  await treat('other');
  expect((await complete(blister)).error).toBeNull();
  const change = (fields: object) => maya.from('charts').update(fields).eq('id', blister).throwOnError();
  await change({ chart_status: 'in_progress' });
  await change({ is_alert: false });
  expect((await complete(blister)).error).toMatchObject(refused);
  await change({ is_alert: true });
  await treat('medication');
  expect((await complete(blister)).error).toMatchObject(refused);
  await change({ disposition: 'Refused Care' });
  expect((await complete(blister)).error?.message).toMatch('Patient signature required');
});

test('a refusal takes a witness who signed, and only who writes or checks charts opens them again', async () => {
  const chartId = await takeIn({ disposition: 'Refused Care' });
  const maya = await as('Maya');
  const sign = (sig_type: string, signature_data: string | null) =>
    maya.from('chart_signatures').insert({ chart_id: chartId, sig_type, signature_data }).throwOnError();
  const turn = async (name: string, chart_status: string) =>
    (await (await as(name)).from('charts').update({ chart_status }).eq('id', chartId)).error;
  await sign('patient', 'data:,x');
  await sign('witness', null);
  expect((await turn('Maya', 'completed'))?.message).toMatch('Witness signature required');
  await sign('witness', 'data:,x');
  expect(await turn('Maya', 'completed')).toBeNull();
  await service
    .from('charts')
    .update({ patient_care_team: [ids.Maya, ids.Uma] })
    .eq('id', chartId)
    .throwOnError();
  expect(await turn('Uma', 'in_progress')).toMatchObject({ code: '42501' });
});

test('a dispatcher who gets on a unit reads no patient of its crew', async () => {
  const unit = { bubble_id: 'cart-8', event_id: 'fair', unit_id_searchable: 'CART 8', crew_1: ids.Maya };
  await service.from('cad_units').insert(unit).throwOnError();
  const chartId = await takeIn({ arrival_method: 'field_contact', transport_unit_id: 'CART 8' });
  const dario = await as('Dario');
  await dario.from('cad_units').update({ crew_2: ids.Dario }).eq('bubble_id', 'cart-8').throwOnError();
  expect((await dario.from('charts').select('id').eq('id', chartId)).data).toEqual([]);
});

test('what no phone could show is refused, and a clock that is ahead is set right', async () => {
  const chartId = await takeIn();
  const maya = await as('Maya');
  const change = async (changes: object) =>
    (await maya.from('charts').update(changes).eq('id', chartId)).error?.code;
  const measure = (changes: object) =>
    maya
      .from('chart_vitals')
      .insert({ ...vital(chartId), ...changes })
      .select('recorded_at')
      .single();
  expect([
    await change({ intake_time: '-infinity' }),
    await change({ patient_dob: '2062-01-01' }),
    await change({ chief_complaint: 'x'.repeat(100_000) }),
    (await measure({ heart_rate: -5 })).error?.code,
    (await measure({ temperature: 'NaN' })).error?.code,
    (await measure({ recorded_at: '-infinity' })).error?.code,
  ]).toEqual(['23514', 'P0001', '23514', '23514', '23514', '23514']);
  const { data } = await measure({ recorded_at: '2999-01-01' }).throwOnError();
  await maya.from('charts').update({ intake_time: '2999-01-01' }).eq('id', chartId).throwOnError();
  const chart = await maya.from('charts').select('intake_time').eq('id', chartId).single().throwOnError();
  for (const time of [data.recorded_at, chart.data.intake_time])
    expect(Date.parse(time)).toBeLessThanOrEqual(Date.now() + 1000);
});

test('a note that is saved again, since no answer came, stands there once', async () => {
  const maya = await as('Maya');
  for (const text of ['Ice, then rest', 'First ice']) {
    const chartId = await takeIn({ treatment_notes: 'Ice' });
    const note = { p_chart_id: chartId, p_column: 'treatment_notes', p_before: 'Ice', p_text: text };
    await maya.rpc('save_chart_text', note).throwOnError();
    await maya.rpc('append_treatment_note', { p_chart_id: chartId, p_text: 'IV 18g' }).throwOnError();
    expect((await maya.rpc('save_chart_text', note)).data).toBe(`${text}\nIV 18g`);
  }
});

test('a chart has room for so much text, which keeps nobody from correcting a dose or completing it', async () => {
  const maya = await as('Maya');
  const chartId = await takeIn({ treatment_notes: 'x'.repeat(495_000) });
  const given = { chart_id: chartId, performed_at: 'now', treatment_type: 'medication', is_noted: true };
  const dose = { ...given, med_name: 'Morphine', med_dose: '4', notes: 'y'.repeat(200_000) };
  const treatments = maya.from('chart_treatments');
  const { data } = await treatments.insert(dose).select('id').single().throwOnError();
  for (const med_dose of ['40', '2', '3', '4']) {
    expect((await treatments.update({ med_dose }).eq('id', data.id)).error).toBeNull();
  }
  expect((await treatments.delete().eq('id', data.id)).error).toBeNull();

  const session = { chart_id: chartId, protocol_type: 'cardiac_arrest' };
  const protocols = maya.from('protocol_sessions');
  const { data: begun } = await protocols.insert(session).select('id').single().throwOnError();
  const end = { ended_at: 'now', auto_narrative: 'z'.repeat(40_000) };
  const full = { code: '22001', message: expect.stringContaining('Shorten') };
  expect((await protocols.update(end).eq('id', begun.id)).error).toMatchObject(full);

  await service
    .from('charts')
    .update({ treatment_notes: 'x'.repeat(900_000) })
    .eq('id', chartId);
  const closed = { disposition: 'Treated & Released', chart_status: 'completed' };
  expect((await maya.from('charts').update(closed).eq('id', chartId)).error).toBeNull();
});

test.each([
  ['chart_vitals', { recorded_at: 'now', spo2: 98 }],
  ['chart_treatments', { performed_at: 'now', treatment_type: 'oxygen' }],
  ['chart_injuries', { injury_type: 'Cut' }],
  ['protocol_sessions', { protocol_type: 'cardiac_arrest' }],
])('a record in %s keeps its id: sent again, it is still there once', async (table, fields) => {
  const maya = await as('Maya');
  const id = randomUUID();
  const record: object = { id, chart_id: await takeIn(), ...fields };
  await maya.from(table).insert(record).throwOnError();
  const change = await maya.from(table).update({ id: randomUUID() }).eq('id', id);
  expect(change.error).toMatchObject({ code: '42501' });
});
