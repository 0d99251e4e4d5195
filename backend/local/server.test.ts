import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';

import { OWEN, RUBEN, SOFIA } from '../../src/testing/people';
import { startTestBackend, type SingleBackend } from '../testing';

const run = promisify(execFile);
// Some tests start a back end twice, and each new schema has to be loaded first.
jest.setTimeout(90_000);

let backend: SingleBackend;
const environment: Record<string, string> = {};
beforeAll(async () => {
  backend = await startTestBackend({ environment });
});
afterAll(() => backend.stop());

test('a path that belongs to no service is told so', async () => {
  const answer = await fetch(`${backend.url}/nowhere`);
  expect(answer.status).toBe(404);
});

test('every write that was acknowledged is there after a power cut in the middle of writing', async () => {
  const acknowledged: string[] = [];
  let isWriting = true;
  const writing = (async () => {
    for (let number = 0; isWriting; number++) {
      const name = `State ${number}`;
      const row = { bubble_id: name, name, abbreviation: name, timezones: [], metro: [] };
      const { error } = await backend.serviceClient().from('us_states').insert(row);
      if (!error) acknowledged.push(name);
    }
  })();
  while (acknowledged.length < 20) await new Promise((resolve) => setTimeout(resolve, 10));
  const crashing = backend.crash();
  isWriting = false;
  await Promise.all([crashing, writing]);

  const { data } = await backend.serviceClient().from('us_states').select('name').like('name', 'State %');
  const found = new Set(data?.map(({ name }) => name));
  expect(acknowledged.filter((name) => !found.has(name))).toEqual([]);
});

test('a second back end on the same folder is turned away', async () => {
  const second = run('npx', ['tsx', 'backend/local/main.ts', '--port', '0', '--data', backend.folder]);
  await expect(second).rejects.toThrow(/uses .*Stop it or name another folder/);
});

test('the demo firm gets a new day also when people have changed what it builds on', async () => {
  const ada = await backend.signedIn('ada@sentrova.test');
  const change = (p_target_bubble_id: string, p_updates: object) =>
    ada.rpc('admin_update_user', { p_target_bubble_id, p_updates }).throwOnError();
  await change(OWEN, { disabled: true });
  await change(SOFIA, { p_time_review: false });
  await change(RUBEN, { email: 'castle@sentrova.test' });
  const namesakes = [
    { first_name: 'Maya', last_name: 'Young', email: 'maya@example.test' },
    { first_name: 'Marcus', last_name: 'Hale', email: 'hale@example.test' },
  ];
  for (const body of namesakes) {
    expect((await ada.functions.invoke('onboard-user', { body })).error).toBeNull();
  }
  const service = backend.serviceClient();
  await service.from('threads').delete().eq('name', 'field-ops').throwOnError();
  // The barn has no place on the map.
  await service.from('venues').insert({ bubble_id: 'barn', name: 'Barn' }).throwOnError();
  const dance = { bubble_id: 'dance', venue: 'barn', start_date: '2020-01-01', end_date: '2100-01-01' };
  await service
    .from('events')
    .insert({ ...dance, event_name: 'Barn Dance', use_cad: true })
    .throwOnError();

  const cart = { bubble_id: 'cart', event_id: 'dance', unit_id_searchable: 'CART 1' };
  await service.from('cad_units').insert(cart).throwOnError();
  const atDance = (table: string, event = 'event_id') =>
    service.from(table).select('*').eq(event, 'dance').throwOnError();
  const ofDance = async () =>
    (
      await Promise.all([
        ...['shifts', 'medical_facilities', 'incident_locations'].map((table) => atDance(table, 'event')),
        ...['cad_units', 'cad_incidents', 'cad_reference_locations', 'ops_tasks'].map((table) =>
          atDance(table),
        ),
      ])
    ).map(({ data }) => data);
  const own = await ofDance();

  const events = async () => (await service.from('events').select('id').throwOnError()).data.length;
  const owensPatients = async () =>
    (await service.from('charts').select('id').contains('patient_care_team', [OWEN]).throwOnError()).data
      .length;
  const talk = '7d000000-0000-4000-8000-000000000001';
  const { data: readers } = await service
    .from('thread_members')
    .select('user_id, last_read_at')
    .eq('thread_id', talk)
    .throwOnError();
  const [writer, reader] = readers;
  const words = { thread_id: talk, sender_id: writer!.user_id, text: 'He is allergic to penicillin!' };
  await service.from('messages').insert(words).throwOnError();

  // People have also worked on some of the demo's own records.
  const { data: chart } = await service
    .from('charts')
    .select('id, reference_event, chart_status, discharge_time')
    .eq('patient_record', 'Jordan Dale')
    .single()
    .throwOnError();
  const maya = await backend.signedIn('maya@sentrova.test');
  await maya
    .from('chart_vitals')
    .insert({ chart_id: chart.id, recorded_at: new Date(), spo2: 91 })
    .throwOnError();
  const event = await service.from('events').select('id').eq('bubble_id', chart.reference_event).single();
  const period = { event_id: event.data!.id, period_start_at: '2026-01-01', period_end_at: '2026-01-02' };
  const schedules = service.from('event_progress_report_schedules');
  const { data: planned } = await schedules.insert(period).select('id').single().throwOnError();
  const request = { ...period, schedule_id: planned.id, auto_deceased_count: 1 };
  await service.from('report_confirmation_requests').insert(request).throwOnError();

  const before = await events();
  const patients = await owensPatients();
  const later = 'const { now } = Date; Date.now = () => now() + 7 * 60 * 60 * 1000;';
  environment.NODE_OPTIONS = `--import data:text/javascript,${encodeURIComponent(later)}`;
  expect(await backend.crash()).not.toContain("doesn't fit");
  expect(await events()).toBeGreaterThan(before);
  expect(await owensPatients()).toBe(patients);
  expect(await ofDance()).toEqual(own);
  const charts = service.from('charts').select('id, reference_event, chart_status, discharge_time');
  expect((await charts.eq('id', chart.id).single()).data).toEqual(chart);
  expect((await schedules.select('id').eq('id', planned.id)).data).toHaveLength(1);
  const lastRead = service
    .from('thread_members')
    .select('last_read_at')
    .match({ thread_id: talk, user_id: reader!.user_id });
  expect((await lastRead.single().throwOnError()).data).toEqual({ last_read_at: reader!.last_read_at });
});

describe('the data folder', () => {
  const source = mkdtempSync(path.join(tmpdir(), 'sentrova-'));
  let small: SingleBackend;
  beforeAll(async () => {
    cpSync(path.join(__dirname, 'fixture'), source, { recursive: true });
    small = await startTestBackend({ schema: path.join(source, 'schema') });
  });
  afterAll(async () => {
    await small.stop();
    rmSync(source, { recursive: true });
  });

  async function shifts() {
    const { count } = await small.serviceClient().from('shifts').select('*', { count: 'exact', head: true });
    return count;
  }

  test('gets the shifts of a new day only when the last ones are old', async () => {
    await small.crash();
    expect(await shifts()).toBe(1);
    await small.serviceClient().rpc('let_hours_pass', { hours: 7 });
    await small.crash();
    expect(await shifts()).toBe(2);
  });

  test('holds the accounts that SQL for the hosted service seeds', async () => {
    const client = await small.signedIn('seeded@example.test', 'from-a-seed');
    expect((await client.auth.getUser()).data.user?.email).toBe('seeded@example.test');
  });

  test('gets each seeded file once, in the bucket that its folder names', async () => {
    const papers = small.serviceClient().storage.from('papers');
    expect((await papers.info('maya/card.txt')).data).toMatchObject({ size: 9, contentType: 'text/plain' });
    await papers.remove(['maya/card.txt']);
    await small.crash(() => writeFileSync(path.join(source, 'seed/files/papers/maya/card.txt'), 'changed'));
    expect((await papers.list('maya')).data).toEqual([]);
  });

  test('a function that calls itself for ever is refused, and nothing else', async () => {
    const client = small.serviceClient();
    expect((await client.rpc('call_itself')).error).toMatchObject({ code: '54001' });
    const longest = client.from('notes').select('text').filter('text', 'match', 'a'.repeat(15_000));
    expect((await longest).data).toEqual([]);
    expect((await client.from('notes').select('text')).data).toHaveLength(2);
  });

  test('a database that has crashed says so to everybody, and a new start mends it', async () => {
    const client = small.serviceClient();
    const crashed = { message: expect.stringMatching(/crashed .*call stack/) };
    expect((await client.rpc('crash')).error).toMatchObject(crashed);
    expect((await client.from('notes').delete().eq('text', 'seeded')).error).toMatchObject(crashed);
    await small.crash();
    expect((await client.from('notes').select('text')).data).toHaveLength(2);
  });

  describe('when the schema changes', () => {
    const change = (name: string, sql: string) => writeFileSync(path.join(source, name), sql);
    const rowsOf = async (table: string) => (await small.serviceClient().from(table).select('*')).data!;
    const notes = async () => (await rowsOf('notes')).sort((one, other) => one.number - other.number);
    const setAside = () => readdirSync(small.folder).filter((name) => name.startsWith('database-'));

    beforeAll(async () => {
      const client = small.serviceClient();
      await client.from('notes').update({ text: 'changed' }).eq('text', 'seeded');
      await client.from('notes').delete().eq('text', 'unwanted');
      // Raises the transaction number of the next note to one that new tables would reach soon.
      for (let writes = 0; writes < 200; writes++) await client.rpc('let_hours_pass', { hours: 0 });
      const { data } = await client.from('notes').insert({ text: 'entered' }).select().single();
      await client.from('answers').insert({ note: data.id });
      await client.from('marks').insert([
        { place: 1, maker: 'Ada' },
        { place: 1, maker: 'Maya' },
        { place: 2, maker: 'Ada', kept: randomBytes(9000).toString('hex') },
        { place: 3, maker: 'Ada', kept: 'a \\N\ttab, a\nline and “ü”' },
      ]);
    });

    test('a fault in it leaves the tables as they are', async () => {
      change('schema/002_more.sql', 'create tabel more (id int);');
      await expect(small.crash()).rejects.toThrow(/002_more.sql: syntax error/);
      rmSync(path.join(source, 'schema/002_more.sql'));
      await small.crash();
      expect(await notes()).toMatchObject([{ text: 'changed' }, { text: 'entered' }]);
    });

    test('all that was there stays, and nothing else comes', async () => {
      const before = await notes();
      const marks = await rowsOf('marks');
      // Earlier versions of the back end left a folder `database-before` behind.
      mkdirSync(path.join(small.folder, 'database-before'));
      change(
        'schema/002_more.sql',
        `alter table notes add column stars int default 3;
         alter table answers alter column text set default 'yes', alter column text set not null;`,
      );
      await small.crash();
      expect(await notes()).toEqual(before.map((note) => ({ ...note, stars: 3 })));
      expect(await rowsOf('marks')).toEqual(marks);
      expect(await rowsOf('answers')).toMatchObject([{ text: 'yes' }]);
      const added = await small.serviceClient().from('notes').insert({ text: 'later' }).select().single();
      // Changes that were made together are known by their transaction number, so a new note must not get an old one.
      const given = before.map((note) => Number(note.transaction));
      expect(Number(added.data.transaction)).toBeGreaterThan(Math.max(...given));
      await small.signedIn('seeded@example.test', 'from-a-seed');
      expect(setAside()).toEqual([]);
    });

    test('a column in which nobody has entered anything goes without a trace', async () => {
      change('schema/002_more.sql', '');
      await small.crash();
      expect((await notes())[0]).not.toHaveProperty('stars');
      expect(setAside()).toEqual([]);
    });

    test('what no longer fits is kept aside, and comes back with the old schema', async () => {
      const before = await notes();
      change(
        'schema/003_less.sql',
        `alter table notes add check (text <> 'entered');
         alter table answers drop constraint answers_note_fkey, add foreign key (note) references notes on delete set null;
         alter table marks drop constraint marks_pkey, add primary key (place);
         alter table marks alter column initial drop expression;
         create index on marks (kept);`,
      );
      await small.crash();
      expect(await notes()).toMatchObject([{ text: 'changed' }, { text: 'later' }]);
      expect(await rowsOf('answers')).toEqual([]);
      expect(await rowsOf('marks')).toMatchObject([{ maker: 'Ada', initial: 'A' }, { place: 3 }]);
      expect(setAside()).toHaveLength(1);

      await small.crash(() => {
        rmSync(path.join(small.folder, 'database'), { recursive: true });
        rmSync(path.join(source, 'schema/003_less.sql'));
      });
      expect(await notes()).toEqual(before);
      expect(setAside()).toEqual([]);
    });

    test('what another type would round is kept aside, and an identity counts on from what it finds', async () => {
      const readings = () => small.serviceClient().from('readings');
      await readings()
        .insert([{ number: 7 }, { number: 3 }, { number: 2 ** 31 - 1 }])
        .throwOnError();
      change(
        'schema/003_types.sql',
        `alter table readings alter column warmth type numeric(3), alter column number add generated always as identity;`,
      );
      expect(await small.crash()).toContain('the column warmth of public.readings (numeric(4,1))');
      expect(setAside()).toHaveLength(1);
      const { data } = await readings().insert({ warmth: 99 }).select().single().throwOnError();
      expect(data).toEqual({ number: 8, warmth: 99 });
    });
  });

  test('of a new day only that is left out which no longer fits', async () => {
    const before = (await shifts())!;
    await small.serviceClient().rpc('let_hours_pass', { hours: 7 });
    const printed = await small.crash(() => {
      writeFileSync(path.join(source, 'seed/daily/002_more.sql'), 'select 1 / 0;');
      writeFileSync(
        path.join(source, 'seed/daily/003_late.sql'),
        'create table late (id int primary key deferrable initially deferred); insert into late values (1), (1);',
      );
    });
    expect(printed).toMatch(/doesn't fit what is there: 002_more.sql: division by zero/);
    expect(printed).toMatch(/doesn't fit what is there: 003_late.sql: duplicate key/);
    expect(await shifts()).toBe(before + 1);
  });
});
