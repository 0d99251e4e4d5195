import { execFile, spawn } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';

import { startTestBackend, type TestBackend } from '../testing';

const run = promisify(execFile);

let backend: TestBackend;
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
  let small: TestBackend;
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

  // Elsewhere the system does not tell what a process is.
  const onLinux = process.platform === 'linux' ? test : test.skip;
  onLinux('opens again when the number of its killed back end has gone to another program', async () => {
    const other = spawn('sleep', ['60']);
    writeFileSync(path.join(small.folder, 'in-use-by'), String(other.pid));
    await small.crash();
    other.kill();
    expect(await shifts()).toBeGreaterThan(0);
  });

  test('starts anew when the schema has changed, and keeps the old tables aside', async () => {
    writeFileSync(path.join(source, 'schema/002_more.sql'), 'create table more (id int);');
    await small.crash();
    expect(await shifts()).toBe(1);
    expect(readdirSync(small.folder).filter((name) => name.startsWith('database-until-'))).toHaveLength(1);
  });
});
