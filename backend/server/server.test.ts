import { execFile } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';

import { startTestBackend, type SingleBackend } from '../testing';

const run = promisify(execFile);
// Some start a back end twice, and each new schema is loaded first.
jest.setTimeout(90_000);

let backend: SingleBackend;
beforeAll(async () => {
  backend = await startTestBackend();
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
  const second = run('npx', ['tsx', 'backend/server/main.ts', '--port', '0', '--data', backend.folder]);
  await expect(second).rejects.toThrow(/uses .*Stop it or name another folder/);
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
    await small.crash();
    expect((await papers.list('maya')).data).toEqual([]);
  });

  describe('when the schema changes', () => {
    const change = (name: string, sql: string) => writeFileSync(path.join(source, name), sql);
    const notes = async () => (await small.serviceClient().from('notes').select('*').order('number')).data;
    const setAside = () => readdirSync(small.folder).filter((name) => name.startsWith('database-until-'));

    beforeAll(async () => {
      const client = small.serviceClient();
      await client.from('notes').update({ text: 'changed' }).eq('text', 'seeded');
      await client.from('notes').delete().eq('text', 'unwanted');
      const { data } = await client.from('notes').insert({ text: 'entered' }).select().single();
      await client.from('answers').insert({ note: data.id });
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
      change(
        'schema/002_more.sql',
        `alter table notes add column stars int default 3;
         alter table answers alter column text set default 'yes', alter column text set not null;`,
      );
      await small.crash();
      expect(await notes()).toEqual(before!.map((note) => ({ ...note, stars: 3 })));
      expect((await small.serviceClient().from('answers').select('text')).data).toEqual([{ text: 'yes' }]);
      expect((await small.serviceClient().from('notes').insert({ text: 'later' })).error).toBeNull();
      await small.signedIn('seeded@example.test', 'from-a-seed');
      expect(setAside()).toEqual([]);
    });

    test('a power cut while the new tables take their place loses nothing', async () => {
      const before = await notes();
      await small.crash(() => {
        const tables = path.join(small.folder, 'database');
        rmSync(`${tables}-before`, { recursive: true });
        renameSync(tables, `${tables}-before`);
      });
      expect(await notes()).toEqual(before);
    });

    test('what no longer fits is kept aside', async () => {
      change('schema/003_less.sql', 'alter table notes add check (text <> $$entered$$);');
      await small.crash();
      expect(await notes()).toMatchObject([{ text: 'changed' }, { text: 'later' }]);
      expect((await small.serviceClient().from('answers').select('text')).data).toEqual([]);
      expect(setAside()).toHaveLength(1);
    });

    test('the records of a new day that no longer fit keep nobody out', async () => {
      change('seed/daily/002_more.sql', 'insert into notes (id, text) select id, text from notes;');
      await small.crash();
      expect(await notes()).toHaveLength(2);
    });
  });
});
