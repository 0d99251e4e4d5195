import path from 'node:path';

import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../../testing';

let backend: TestBackend;
let client: SupabaseClient;
beforeAll(async () => {
  backend = await startTestBackend({ schema: path.join(__dirname, 'fixture') });
  client = backend.serviceClient();
});
afterAll(() => backend.stop());

describe('insert', () => {
  test('gives back the rows with what is embedded in them, or nothing', async () => {
    const rows = [
      { name: 'Fair', venue_id: 1 },
      { name: 'Gala', tags: ['a, b', '"c"'], details: { seats: [1] } },
    ];
    const inserted = await client
      .from('events')
      .insert(rows, { defaultToNull: false, count: 'exact' })
      .select('name, kind, tags, details, venues(name)');
    expect(inserted).toMatchObject({ status: 201, count: 2 });
    expect(inserted.data).toEqual([
      { name: 'Fair', kind: 'concert', tags: [], details: null, venues: { name: 'Arena' } },
      { name: 'Gala', kind: 'concert', tags: ['a, b', '"c"'], details: { seats: [1] }, venues: null },
    ]);
    expect(await client.from('regions').insert({ id: 20, name: 'East' })).toMatchObject({
      status: 201,
      data: null,
    });
  });

  test('keeps every digit of a large number', async () => {
    const answer = await fetch(`${backend.url}/rest/v1/events?select=code::text`, {
      method: 'POST',
      headers: { apikey: backend.serviceKey, prefer: 'return=representation' },
      body: '{"name": "Large", "code": 9007199254740995}',
    });
    expect(await answer.json()).toEqual([{ code: '9007199254740995' }]);
  });

  test('needs no right to read when nothing is wanted back', async () => {
    const visitor = backend.client();
    expect(await visitor.from('wishes').insert({ text: 'More cake' })).toMatchObject({ status: 201 });
    expect(await visitor.from('wishes').insert({ text: 'More cake' }).select()).toMatchObject({
      status: 401,
      error: { code: '42501' },
    });
  });

  test.each<[table: string, row: unknown, status: number, code: string]>([
    ['regions', { id: 1, name: 'Again' }, 409, '23505'],
    ['venues', { id: 30, name: 'Lost', region_id: 99 }, 409, '23503'],
    ['events', { id: 30 }, 400, '23502'],
    ['events', { name: 'x', kind: 'nope' }, 400, '22P02'],
    ['events', { name: 'x', nope: 1 }, 400, 'PGRST204'],
    ['events', { name: 'x', 'id") values (1)--': 1 }, 400, 'PGRST204'],
    ['badges', { person_id: 2, number: 'too long' }, 400, '22001'],
    ['events', 'text', 400, 'PGRST102'],
    ['events', null, 400, 'PGRST102'],
  ])('%s refuses %j', async (table, row, status, code) => {
    expect(await client.from(table).insert(row as object)).toMatchObject({ status, error: { code } });
  });
});

describe('upsert', () => {
  test('merges or keeps the rows that are there', async () => {
    const merged = await client
      .from('regions')
      .upsert([
        { id: 1, name: 'Far West' },
        { id: 40, name: 'North' },
      ])
      .select();
    expect(merged).toMatchObject({
      status: 201,
      data: [
        { id: 1, name: 'Far West' },
        { id: 40, name: 'North' },
      ],
    });
    expect(await client.from('regions').upsert({ id: 1, name: 'West' })).toMatchObject({ status: 200 });

    const kept = await client
      .from('regions')
      .upsert(
        [
          { id: 1, name: 'No' },
          { id: 41, name: 'South' },
        ],
        { onConflict: 'id', ignoreDuplicates: true },
      )
      .select('id');
    expect(kept.data).toEqual([{ id: 41 }]);
    expect((await client.from('regions').select('name').eq('id', 1).single()).data).toEqual({ name: 'West' });
  });

  test('needs a unique column to go by', async () => {
    const refused = await client.from('regions').upsert({ id: 1, name: 'x' }, { onConflict: 'name' });
    expect(refused).toMatchObject({ status: 400, error: { code: '42P10' } });
  });
});

describe('update and delete', () => {
  test('touch the rows of the filter only', async () => {
    await client.from('regions').insert([
      { id: 50, name: 'a' },
      { id: 51, name: 'b' },
      { id: 52, name: 'c' },
    ]);
    const changed = await client
      .from('regions')
      .update({ name: 'z' }, { count: 'exact' })
      .gt('id', 50)
      .select('id')
      .order('id');
    expect(changed).toMatchObject({ status: 200, count: 2, data: [{ id: 51 }, { id: 52 }] });
    expect(await client.from('regions').update({ name: 'y' }).eq('id', 50)).toMatchObject({
      status: 204,
      data: null,
    });
    expect(await client.from('regions').delete({ count: 'exact' }).eq('name', 'z')).toMatchObject({
      status: 204,
      count: 2,
    });
    const rest = await client.from('regions').delete().gte('id', 50).select();
    expect(rest).toMatchObject({ status: 200, data: [{ id: 50, name: 'y' }] });
  });

  test('are undone when they meet more rows than allowed', async () => {
    await client.from('regions').insert([
      { id: 60, name: 'a' },
      { id: 61, name: 'a' },
    ]);
    const single = await client.from('regions').delete().gte('id', 60).select().single();
    expect(single).toMatchObject({ status: 406, error: { code: 'PGRST116' } });
    const most = await client.from('regions').delete().gte('id', 60).maxAffected(1);
    expect(most).toMatchObject({ status: 400, error: { code: 'PGRST124' } });
    expect((await client.from('regions').select().gte('id', 60)).data).toHaveLength(2);
  });

  test('are refused without a filter', async () => {
    expect(await client.from('crews').delete()).toMatchObject({ status: 400, error: { code: '21000' } });
    expect(await client.from('crews').update({ role: 'x' })).toMatchObject({
      status: 400,
      error: { code: '21000' },
    });
  });
});

describe('procedures', () => {
  test.each<[name: string, given: Record<string, unknown>, result: unknown]>([
    ['add', { a: 2 }, 3],
    ['add', { a: 2, b: 5 }, 7],
    ['count_items', { items: [1, { a: 2 }], names: ['a', 'b,c'] }, 'array 2'],
    ['echo', { anything: [1, null] }, { anything: [1, null] }],
    ['event_names', {}, expect.arrayContaining(['City Cup'])],
    ['first_event', {}, expect.objectContaining({ id: 1, tags: ['loud', 'late'] })],
    ['next_shift', {}, { hour: 3, place: 'Arena' }],
    ['longest', { names: ['Al', 'Berta', 'Cy'] }, 'Berta'],
    ['fees', {}, expect.arrayContaining([{ name: 'City Cup', fee: 0.1 }])],
  ])('%s(%j)', async (name, given, result) => {
    expect(await client.rpc(name, given)).toMatchObject({ status: 200, data: result });
  });

  test('rows that are returned can be filtered, ordered and embed others', async () => {
    const { data, count } = await client
      .rpc('events_of', { kind: 'concert' }, { get: true, count: 'exact' })
      .select('id, venues(name)')
      .lte('id', 3)
      .order('id', { ascending: false })
      .limit(1);
    expect(data).toEqual([{ id: 3, venues: null }]);
    expect(count).toBe(2);
  });

  test('change something by POST only', async () => {
    const change = { id: 2, name: 'City Cup' };
    expect(await client.rpc('rename_event', change)).toMatchObject({ status: 204, data: null });
    expect(await client.rpc('rename_event', change, { get: true })).toMatchObject({
      status: 405,
      error: { code: '25006' },
    });
  });

  test.each<[name: string, given: Record<string, unknown>, status: number, error: object]>([
    [
      'nope',
      { b: 1, a: 2 },
      404,
      { code: 'PGRST202', message: expect.stringContaining('public.nope(a, b)') },
    ],
    ['add', { a: 1, c: 2 }, 404, { code: 'PGRST202' }],
    ['add', { a: 'x' }, 400, { code: '22P02' }],
    ['complain', {}, 400, { code: 'P0001', message: 'No' }],
    ['rename_event', { id: 99, name: '' }, 410, { code: 'PT410', details: 'It is gone', hint: 'Look again' }],
  ])('%s(%j) fails', async (name, given, status, error) => {
    expect(await client.rpc(name, given)).toMatchObject({ status, error });
  });
});

test('a table that is made while the service runs is found', async () => {
  await client.rpc('open_stall');
  expect(await client.from('stalls').select()).toMatchObject({ status: 200, data: [] });
});
