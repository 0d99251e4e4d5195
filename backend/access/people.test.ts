import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
let service: SupabaseClient;
const clients: Record<string, SupabaseClient> = {};

beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  for (const name of ['maya', 'ruben', 'vera', 'nico']) {
    clients[name] = await backend.signedIn(`${name}@sentrova.test`);
  }
  clients.stranger = backend.client();
  await clients.stranger.auth.signUp({ email: 'stranger@evil.test', password: 'let me in' });

  const grace = {
    home_address: '1 Elm Street',
    vaccination_status: 'Full',
    notification_prefs: { allow_unsolicited_dms: 'on', dm_alerts: 'off' },
  };
  await service.from('users').update(grace).eq('first_name', 'Grace').throwOnError();
});
afterAll(() => backend.stop());

const DIRECTORY = { full_name: 'Grace Lin', phone: '2125550103', role: null, user_level: 2, disabled: false };
const PRIVATE = {
  home_address: '1 Elm Street',
  vaccination_status: 'Full',
  p_charting: true,
  p_payroll: false,
};
const HIDDEN = { home_address: null, vaccination_status: null, p_charting: null, p_payroll: null };

test.each([
  ['a colleague', 'maya', { ...DIRECTORY, ...HIDDEN, notification_prefs: { allow_unsolicited_dms: 'on' } }],
  ['who manages people', 'ruben', { ...DIRECTORY, ...PRIVATE, notification_prefs: { dm_alerts: 'off' } }],
  ['a client of a venue', 'vera', null],
  ['who was deactivated', 'nico', null],
  ['a stranger who signed up', 'stranger', null],
])('%s sees of Grace what they should', async (_, name, seen) => {
  const { data } = await clients[name]!.from('users')
    .select('*')
    .eq('first_name', 'Grace')
    .maybeSingle()
    .throwOnError();
  if (seen) expect(data).toMatchObject(seen);
  else expect(data).toBeNull();
});

test('everybody sees all of themselves, and strangers nobody', async () => {
  const names = async (name: string) =>
    (await clients[name]!.from('users').select('first_name, disabled, p_charting').throwOnError()).data;
  expect(await names('nico')).toEqual([{ first_name: 'Nico', disabled: true, p_charting: false }]);
  expect(await names('vera')).toEqual([{ first_name: 'Vera', disabled: false, p_charting: false }]);
  expect(await names('stranger')).toEqual([]);
  expect((await backend.client().from('users').select()).error).toMatchObject({ code: '42501' });
});

test('what is hidden cannot be found out by a filter or by an embedded record', async () => {
  const maya = clients.maya!;
  const found = await maya
    .from('users')
    .select('first_name')
    .or('p_payroll.eq.true,home_address.ilike.*elm*');
  expect(found.data).toEqual([]);

  const { data: people } = await service
    .from('users')
    .select('id, first_name')
    .in('first_name', ['Maya', 'Grace']);
  const { data: shifts } = await service.from('shifts').select('bubble_id').limit(2);
  await service
    .from('shift_rollover_pending')
    .insert({
      user_id: people!.find(({ first_name }) => first_name === 'Maya')!.id,
      prev_shift_id: shifts![0]!.bubble_id,
      next_shift_id: shifts![1]!.bubble_id,
      boundary_at: new Date().toISOString(),
    })
    .throwOnError();
  const { data } = await maya
    .from('shift_rollover_pending')
    .select('person:users!user_id(first_name, phone)');
  expect(data).toEqual([{ person: { first_name: 'Maya', phone: '2125550101' } }]);
});

test('a client of a venue meets those with whom they share an event or a conversation', async () => {
  const { data: vera } = await service
    .from('users')
    .select('auth_user_id, bubble_user_id')
    .eq('first_name', 'Vera')
    .single();
  const { data: event } = await service
    .from('events')
    .insert({ bubble_id: 'gala', event_name: 'Gala' })
    .select()
    .single();
  const { data: thread } = await service.from('threads').insert({ type: 'dm' }).select('id').single();
  const { data: dario } = await service.from('chat_users').select('id').eq('first_name', 'Dario').single();
  await service.from('thread_members').insert([
    { thread_id: thread!.id, user_id: vera!.auth_user_id },
    { thread_id: thread!.id, user_id: dario!.id },
  ]);
  const { data: grace } = await service
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', 'Grace')
    .single();
  await service
    .from('shifts')
    .insert([
      { bubble_id: 'hers', event: event!.bubble_id, provider: vera!.bubble_user_id, status: 'Assigned' },
      { bubble_id: 'other', event: event!.bubble_id, provider: grace!.bubble_user_id, status: 'Assigned' },
    ])
    .throwOnError();

  const seen = async (table: string, column: string) => {
    const { data } = await clients.vera!.from(table).select(column).order(column).throwOnError();
    return (data as unknown as Record<string, string>[]).map((row) => row[column]);
  };
  expect(await seen('users', 'first_name')).toEqual(['Dario', 'Grace', 'Vera']);
  expect(await seen('chat_users', 'first_name')).toEqual(['Dario', 'Grace', 'Vera']);
  expect(await seen('events', 'event_name')).toEqual(['Gala']);
  expect(await seen('shifts', 'bubble_id')).toEqual(['hers']);
  expect(await seen('venues', 'name')).toEqual([]);
});

test('only whoever was notified may read of it, and only while they may use the app', async () => {
  const { data: people } = await service
    .from('users')
    .select('auth_user_id')
    .in('first_name', ['Maya', 'Vera', 'Nico'])
    .throwOnError();
  const notice = { category: 'test', accounts: people!.map(({ auth_user_id }) => auth_user_id) };
  await service.from('notice_changes').insert(notice).throwOnError();
  const seen = Object.entries(clients).map(async ([name, client]) => {
    const { data } = await client.from('notice_changes').select('id').eq('category', 'test').throwOnError();
    return data!.length === 1 ? [name] : [];
  });
  expect((await Promise.all(seen)).flat()).toEqual(['maya', 'vera']);
});
