import path from 'node:path';

import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../../testing';
import { Tokens } from '../tokens';

let backend: TestBackend;
let client: SupabaseClient;
beforeAll(async () => {
  backend = await startTestBackend({ schema: path.join(__dirname, 'fixture') });
  client = backend.serviceClient();
});
afterAll(() => backend.stop());

function events(columns = 'id') {
  return client.from('events').select(columns).order('id');
}

describe('embedded rows', () => {
  test.each<[select: string, second: unknown]>([
    ['venues(name)', { venues: { name: 'Park' } }],
    ['at:venue_id(name,regions(name))', { at: { name: 'Park', regions: null } }],
    ['crews(role,people(name))', { crews: [{ role: 'lead', people: { name: 'Ben' } }] }],
    ['people(name,badges(number))', { people: [{ name: 'Ben', badges: null }] }],
    ['...venues(place:name)', { place: 'Park' }],
    [
      'page:name,r:people(r:name,t3:id),venues(t5:name)',
      { page: 'City Cup', r: [{ r: 'Ben', t3: 2 }], venues: { t5: 'Park' } },
    ],
    ['crews(count)', { crews: [{ count: 1 }] }],
    ['crews_event_id_fkey(role)', { crews_event_id_fkey: [{ role: 'lead' }] }],
  ])('%s', async (select, second) => {
    expect((await events(select)).data?.[1]).toEqual(second);
  });

  test('a table that refers to itself or twice to another is told apart by the column', async () => {
    const select =
      'boss:manager_id(name), staff:people!manager_id(name), sent:messages!messages_sender(text), got:messages!receiver_id(text)';
    const { data } = await client.from('people').select(select).eq('id', 1).single();
    expect(data).toEqual({
      boss: null,
      staff: [{ name: 'Ben' }, { name: 'Cy' }],
      sent: [{ text: 'Hello' }],
      got: [{ text: 'Hi' }],
    });
  });

  test('a view has the keys of the tables behind it, also through another view', async () => {
    const { data } = await client.from('sport_events').select('size, venues(name), crews(role)');
    expect(data).toEqual([{ size: 1, venues: { name: 'Park' }, crews: [{ role: 'lead' }] }]);
  });

  test('can be filtered, ordered and cut, and decide which rows there are', async () => {
    const crews = await events('crews(role)')
      .order('role', { referencedTable: 'crews', ascending: false })
      .limit(1, { referencedTable: 'crews' });
    expect(crews.data?.[0]).toEqual({ crews: [{ role: 'medic' }] });

    const inner = await events('id, venues!inner(name)').or('name.eq.Park,id.eq.9', {
      referencedTable: 'venues',
    });
    expect(inner.data).toEqual([{ id: 2, venues: { name: 'Park' } }]);

    const without = await events('id, venues(name)').is('venues', null);
    expect(without.data).toEqual([{ id: 3, venues: null }]);

    const byVenue = await client
      .from('events')
      .select('id, venues(name)')
      .order('venues(name)', { ascending: false });
    expect(byVenue.data?.map((row) => row.id)).toEqual([3, 2, 1]);
  });
});

test('values come as Postgres writes them in JSON', async () => {
  const select =
    'fee, fee_text:fee::text, begins_at, tags, days, details->doors->>open, gate:details->gates->1';
  expect((await events(select)).data?.[0]).toEqual({
    ...{ fee: 12.5, fee_text: '12.50', begins_at: '2026-03-01T20:00:00+00:00' },
    ...{ tags: ['loud', 'late'], days: '[1,4)', open: '19:00', gate: 2 },
  });
  const sums = await client.from('events').select('kind, count(), fee.sum()').order('kind');
  expect(sums.data).toEqual([
    { kind: 'concert', count: 2, sum: 12.5 },
    { kind: 'sport', count: 1, sum: 0.1 },
  ]);
});

type Events = ReturnType<typeof events>;

describe('filters', () => {
  const third = 'Open, "Free" (Air)';
  test.each<[name: string, filter: (rows: Events) => Events, ids: number[]]>([
    ['eq', (rows) => rows.eq('name', third), [3]],
    ['eq with a number beyond those of JavaScript', (rows) => rows.eq('code', '9007199254740993'), [1]],
    ['neq', (rows) => rows.neq('kind', 'sport'), [1, 3]],
    ['gt, lte', (rows) => rows.gt('fee', 0.1).lte('fee', 12.5), [1]],
    [
      'gte, lt on times',
      (rows) => rows.gte('begins_at', '2026-03-01T22:00:00+02:00').lt('begins_at', '2026-03-02'),
      [1],
    ],
    ['like, ilike', (rows) => rows.like('name', 'C%').ilike('name', '%CUP'), [2]],
    ['like any', (rows) => rows.likeAnyOf('name', ['Rock%', 'City%']), [1, 2]],
    ['ilike all', (rows) => rows.ilikeAllOf('name', ['%R%', '%o%']), [1, 3]],
    ['match, imatch', (rows) => rows.regexMatch('name', '^[RC]').regexIMatch('name', 'CUP$'), [2]],
    ['is', (rows) => rows.is('venue_id', null), [3]],
    ['is distinct from', (rows) => rows.isDistinct('venue_id', 1), [2, 3]],
    ['in', (rows) => rows.in('name', ['City Cup', 'a,b', 'x)']), [2]],
    ['in nothing', (rows) => rows.in('id', []), []],
    ['not in', (rows) => rows.notIn('id', [1, 2]), [3]],
    ['contains in an array', (rows) => rows.contains('tags', ['late']), [1]],
    ['contains in JSON', (rows) => rows.contains('details', { doors: { open: '19:00' } }), [1]],
    ['contained by', (rows) => rows.containedBy('tags', ['day', 'x']), [2, 3]],
    ['overlaps', (rows) => rows.overlaps('tags', ['day', 'loud']), [1, 2]],
    ['range left of', (rows) => rows.rangeLt('days', '[4,5)'), [1]],
    ['range right of', (rows) => rows.rangeGt('days', '[1,3)'), [2]],
    ['range not left of', (rows) => rows.rangeGte('days', '[4,5)'), [2]],
    ['range not right of', (rows) => rows.rangeLte('days', '[1,4)'), [1]],
    ['range beside', (rows) => rows.rangeAdjacent('days', '[4,5)'), [1]],
    ['text search', (rows) => rows.textSearch('name', 'rock & night'), [1]],
    [
      'text search as people write',
      (rows) => rows.textSearch('name', '"rock nights" or cup', { type: 'websearch', config: 'english' }),
      [1, 2],
    ],
    ['not', (rows) => rows.not('tags', 'cs', '{loud}'), [2, 3]],
    ['match', (rows) => rows.match({ id: 2, kind: 'sport' }), [2]],
    ['JSON path', (rows) => rows.eq('details->doors->>open', '19:00'), [1]],
    [
      'or with groups',
      (rows) => rows.or('id.eq.3,and(tags.cs.{loud,late},not.or(id.gt.1,name.eq."a,b"))'),
      [1, 3],
    ],
    [
      'or with quoted values',
      (rows) => rows.or(String.raw`name.in.("x","Open, \"Free\" (Air)"),id.eq.2`),
      [2, 3],
    ],
  ])('%s', async (_name, filter, ids) => {
    const { data, error } = await filter(events());
    expect(error).toBeNull();
    expect(data).toEqual(ids.map((id) => ({ id })));
  });
});

describe('pages', () => {
  test('are counted when asked', async () => {
    const page = await client.from('events').select('id', { count: 'exact' }).order('id').range(1, 1);
    expect(page).toMatchObject({ status: 206, count: 3, data: [{ id: 2 }] });
    const head = await client.from('events').select('*', { count: 'estimated', head: true }).gt('id', 1);
    expect(head).toMatchObject({ status: 200, count: 2, data: null });
    const beyond = await client.from('events').select('id', { count: 'exact' }).range(9, 12);
    expect(beyond).toMatchObject({ status: 416, error: { code: 'PGRST103' } });
  });

  test('never hold more than the hosted service hands out', async () => {
    const { data, count } = await client.from('numbers').select('n', { count: 'exact' });
    expect(data).toHaveLength(1000);
    expect(count).toBe(1500);
  });
});

test('one row is asked for in two ways', async () => {
  const missing = events().eq('id', 9);
  expect(await missing.single()).toMatchObject({
    status: 406,
    error: { code: 'PGRST116', details: 'The result contains 0 rows' },
  });
  expect(await events().eq('id', 9).maybeSingle()).toMatchObject({ status: 200, data: null, error: null });
  expect((await events('id,fee').eq('id', 3).stripNulls().single()).data).toEqual({ id: 3 });
});

test('rows come as CSV', async () => {
  expect((await events('id,name').gt('id', 1).csv()).data).toBe(
    'id,name\n2,"City Cup"\n3,"Open, ""Free"" (Air)"',
  );
});

describe('rights', () => {
  test('the caller sees what the policies let through', async () => {
    expect((await client.from('diaries').select('line')).data).toHaveLength(1);
    expect((await backend.client().from('diaries').select('line')).data).toEqual([]);
    const locked = await backend.client().from('locked').select();
    expect(locked).toMatchObject({ status: 401, error: { code: '42501' } });
  });

  test('a token that has run out is refused by another code than a wrong one', async () => {
    const ended = new Tokens(backend.folder).sign({ role: 'authenticated' }, -1);
    const refusalOf = async (token: string) => {
      const headers = { apikey: backend.publicKey, authorization: `Bearer ${token}` };
      const answer = await fetch(`${backend.url}/rest/v1/events`, { headers });
      return { status: answer.status, ...((await answer.json()) as object) };
    };
    expect(await refusalOf(ended)).toMatchObject({ status: 401, code: 'PGRST303', message: 'JWT expired' });
    expect(await refusalOf(`${ended}a`)).toMatchObject({ status: 401, code: 'PGRST301' });
  });

  test('only one schema can be reached', async () => {
    expect(await client.from('secrets').select()).toMatchObject({ status: 404, error: { code: 'PGRST205' } });
    expect(await client.schema('private').from('secrets').select()).toMatchObject({
      status: 406,
      error: { code: 'PGRST106' },
    });
  });
});

describe('requests that make no sense', () => {
  const deep = 2000;
  test.each<[address: string, status: number, code: string]>([
    ['nowhere', 404, 'PGRST205'],
    ['events?select=id,', 400, 'PGRST100'],
    ['events?select=venues(id', 400, 'PGRST100'],
    ['events?select=venues(id))', 400, 'PGRST100'],
    ['events?select=id::int)%20from%20people--', 400, 'PGRST100'],
    ['events?select=id::nope', 400, '42704'],
    ['events?select=nope', 400, '42703'],
    ['events?select=badges(number)', 400, 'PGRST200'],
    ['people?select=messages(text)', 300, 'PGRST201'],
    ['people?select=staff:people!people_manager_id_fkey(name)', 400, 'PGRST200'],
    ['events?select=venues(id),venues(name)', 400, '42712'],
    ['events?id=5', 400, 'PGRST100'],
    ['events?id=eq.1%20or%20true', 400, '22P02'],
    ['events?id"=eq.1', 400, 'PGRST100'],
    ['events?name=eq.%00', 400, '22021'],
    ['events?venues.id=eq.1', 400, 'PGRST108'],
    ['events?select=id,venues(id)&venues=eq.1', 400, 'PGRST120'],
    ['events?select=id,crews(role)&order=crews(role)', 400, 'PGRST118'],
    ['events?or=(id.eq.1', 400, 'PGRST100'],
    [`events?or=${'(and'.repeat(deep)}`, 400, 'PGRST100'],
    [`events?select=details${'->a'.repeat(deep)}`, 400, 'PGRST100'],
    [`events?details=eq.${'['.repeat(deep)}`, 400, '54001'],
    [`events?name=match.${'('.repeat(deep)}`, 400, '54001'],
    ['events?order=id.up', 400, 'PGRST100'],
    ['events?limit=-1', 416, 'PGRST103'],
    ['events?offset=99999999999999999999', 400, 'PGRST100'],
    ['%ff', 404, 'PGRST125'],
  ])('%.60s', async (address, status, code) => {
    const answer = await fetch(`${backend.url}/rest/v1/${address}`, {
      headers: { apikey: backend.serviceKey },
    });
    expect(answer.status).toBe(status);
    expect(await answer.json()).toMatchObject({ code, message: expect.any(String) });
  });
});
