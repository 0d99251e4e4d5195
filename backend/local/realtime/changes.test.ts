import { randomUUID } from 'node:crypto';
import path from 'node:path';

import type { RealtimePostgresChangesPayload, SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../../testing';

type Change = RealtimePostgresChangesPayload<Record<string, unknown>>;

let backend: TestBackend;
let service: SupabaseClient;
beforeAll(async () => {
  backend = await startTestBackend({ schema: path.join(__dirname, 'fixture') });
  service = backend.serviceClient();
});
afterAll(() => backend.stop());

interface Wanted {
  event?: 'INSERT' | 'UPDATE' | 'DELETE' | '*';
  table?: string;
  filter?: string;
}

/** Subscribes to changes and collects them. Returns once the service has confirmed or refused the subscription. */
async function follow(client: SupabaseClient, wanted: Wanted, name = `feed-${Math.random()}`) {
  const changes: Change[] = [];
  const filter = { event: '*', schema: 'public', ...wanted } as { event: '*'; schema: string };
  const channel = client.channel(name).on('postgres_changes', filter, (change) => changes.push(change));
  const word = await new Promise<{ status: string; message: string }>((resolve) => {
    channel.on('system', {}, resolve).subscribe();
  });
  return { changes, word, channel };
}

/** Repeats a check until it passes, as changes arrive over a socket. */
async function eventually(check: () => void): Promise<void> {
  for (let tries = 0; tries < 100; tries++) {
    try {
      return check();
    } catch {
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  }
  check();
}

async function change(work: PromiseLike<{ error: unknown }>): Promise<void> {
  expect((await work).error).toBeNull();
}

test('inserts, updates and deletes arrive in order with typed values and the old key', async () => {
  const { changes, word } = await follow(backend.client(), { table: 'shifts' });
  expect(word).toMatchObject({ status: 'ok', message: 'Subscribed to PostgreSQL' });

  const shift = { id: 1, status: 'open', tags: ['a'], starts_at: '2026-01-01T00:00:00+00:00' };
  await change(service.from('shifts').insert(shift));
  await change(service.rpc('close_shift', { shift: 1 }));
  await change(service.from('shifts').delete().eq('id', 1));

  await eventually(() => expect(changes).toHaveLength(3));
  expect(changes).toMatchObject([
    { eventType: 'INSERT', schema: 'public', table: 'shifts', new: shift, old: {}, errors: null },
    { eventType: 'UPDATE', new: { ...shift, status: 'closed' } },
    { eventType: 'DELETE', new: {} },
  ]);
  expect(changes.slice(1).map(({ old }) => old)).toEqual([{ id: 1 }, { id: 1 }]);
});

test('a table with full identity tells the whole old row', async () => {
  const { changes } = await follow(backend.client(), { table: 'logs', event: 'DELETE' });
  await change(service.from('logs').insert({ id: 1, text: 'first' }));
  await change(service.from('logs').delete().eq('id', 1));
  await eventually(() => expect(changes.map(({ old }) => old)).toEqual([{ id: 1, text: 'first', size: 5 }]));
});

test('of a deleted row a filter knows the key, or all columns if the table has full identity', async () => {
  const wanted: Wanted[] = [
    { table: 'shifts', filter: 'id=eq.2' },
    { table: 'shifts', filter: 'status=neq.closed' },
    { table: 'logs', filter: 'text=eq.second' },
  ];
  const feeds = await Promise.all(
    wanted.map((feed) => follow(backend.client(), { ...feed, event: 'DELETE' })),
  );
  for (const table of ['shifts', 'logs']) {
    const rows = [2, 3].map((id) =>
      table === 'logs' ? { id, text: id === 2 ? 'second' : 'third' } : { id, status: 'open' },
    );
    await change(service.from(table).insert(rows));
    await change(service.from(table).delete().in('id', [2, 3]));
  }
  await eventually(() => expect(feeds[2]!.changes).toHaveLength(1));
  expect(feeds.map(({ changes }) => changes.map(({ old }) => (old as { id: number }).id))).toEqual([
    [2],
    [],
    [2],
  ]);
});

test('filters pick the rows', async () => {
  const client = backend.client();
  const expected: [filter: string, ids: number[]][] = [
    ['status=eq.open', [10, 12]],
    ['status=neq.open', [11]],
    ['id=gte.11', [11, 12]],
    ['id=in.(10,11)', [10, 11]],
    ['id=not.in.(10,11),status=eq.open', [12]],
    ['status=in.("a,b",open)', [10, 11, 12]],
    ['status=like.a%', [11]],
    ['starts_at=is.null', [10, 11]],
    ['starts_at=gt.2026-01-01T00:00:00+02:00', [12]],
  ];
  const feeds = await Promise.all(
    expected.map(([filter]) => follow(client, { table: 'shifts', event: 'INSERT', filter })),
  );
  await change(
    service.from('shifts').insert([
      { id: 10, status: 'open' },
      { id: 11, status: 'a,b' },
      { id: 12, status: 'open', starts_at: '2026-01-01T00:00:00+00:00' },
    ]),
  );
  await eventually(() => {
    const arrived = feeds.map(({ changes }, index) => [
      expected[index]![0],
      changes.map((row) => (row.new as { id: number }).id),
    ]);
    expect(arrived).toEqual(expected);
  });
});

test.each([
  { table: 'nowhere' },
  { table: 'drafts' },
  { table: 'shifts', filter: 'nothing=eq.1' },
  { table: 'shifts', filter: 'id=eq.many' },
  { table: 'notes', filter: 'secret=eq.hidden' },
  { table: 'shifts', filter: 'id=likes.1' },
  { table: 'shifts', filter: 'id=eq.1) or true; drop table shifts; --' },
])('%j cannot be followed', async (wanted) => {
  const { word } = await follow(backend.client(), wanted);
  expect(word).toMatchObject({ status: 'error', message: expect.stringContaining('Unable to subscribe') });
});

test('a filter has room for 69 ids', async () => {
  const ofNotes = (length: number) => {
    const owners = Array.from({ length }, () => randomUUID());
    return follow(backend.client(), { table: 'notes', filter: `owner=in.(${owners.join(',')})` });
  };
  expect((await ofNotes(69)).word.status).toBe('ok');
  expect((await ofNotes(70)).word.status).toBe('error');
});

test('a row reaches only those who may read it', async () => {
  const people = await Promise.all(
    ['ann@example.test', 'bob@example.test'].map(async (email) => {
      const { data } = await service.auth.admin.createUser({
        email,
        password: 'secret-1',
        email_confirm: true,
      });
      return { id: data.user!.id, client: await backend.signedIn(email, 'secret-1') };
    }),
  );
  const clients = [...people.map(({ client }) => client), backend.client()];
  const feeds = await Promise.all(clients.map((client) => follow(client, { table: 'notes' })));
  await change(
    service.from('notes').insert(people.map(({ id }, index) => ({ id: index, owner: id, text: 'mine' }))),
  );
  await change(service.from('notes').update({ text: 'still mine' }).eq('id', 1));
  await change(service.from('notes').delete().eq('id', 0));

  const keys = () =>
    feeds.map(({ changes }) => changes.map((row) => (row.eventType === 'DELETE' ? row.old : row.new.id)));
  await eventually(() => expect(keys()).toEqual([[0, { id: 0 }], [1, 1, { id: 0 }], [{ id: 0 }]]));
  // Columns that people may not read are missing.
  const mine = { id: 1, owner: people[1]!.id, text: 'mine' };
  expect(feeds[1]!.changes[0]!.new).toEqual(mine);
  expect(feeds[1]!.changes[1]!.old).toEqual(mine);
});

test('a filter without an end harms nobody else', async () => {
  const endless = [`status=match.${'('.repeat(2500)}`, `status=eq."${'\\"'.repeat(300_000)}`];
  for (const filter of endless) await follow(backend.client(), { table: 'shifts', filter });
  expect((await service.from('shifts').select('id').limit(1)).error).toBeNull();
});

test('what has been told takes no room', async () => {
  const many = Array.from({ length: 1500 }, (_, index) => ({ id: 1000 + index, text: 'x'.repeat(500) }));
  await change(service.from('logs').insert(many));
  await change(service.from('logs').delete().gte('id', 1000));
  expect((await service.rpc('bytes_of_changes')).data).toBe(0);
});

test('channels of one client stay apart, and go on after the connection was cut', async () => {
  const client = backend.client();
  const first = await follow(client, { table: 'shifts', filter: 'id=eq.20' }, 'feed#1');
  const second = await follow(client, { table: 'shifts', filter: 'id=eq.21' }, 'feed#2');
  const rejoined = new Promise<void>((resolve) => {
    let confirmed = 0;
    for (const { channel } of [first, second])
      channel.on('system', {}, () => void (++confirmed === 2 && resolve()));
  });
  await backend.fault({ kind: 'cut' });
  await rejoined;

  await change(service.from('shifts').insert([20, 21, 22].map((id) => ({ id, status: 'open' }))));
  await eventually(() => {
    expect(
      [first, second].map(({ changes }) => changes.map((row) => (row.new as { id: number }).id)),
    ).toEqual([[20], [21]]);
  });
  await client.removeChannel(first.channel);
  await change(service.from('shifts').update({ status: 'closed' }).gte('id', 20));
  await eventually(() => expect(second.changes).toHaveLength(2));
  expect(first.changes).toHaveLength(1);
});
