import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type AddressInfo } from 'node:net';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { inHours } from '../../src/testing/inHours';
import { GRACE } from '../../src/testing/people';
import { writeLetter } from '../server/outside/letters';
import { startTestBackend, type TestBackend } from '../testing';
import { Connections } from './connections';
import { readSettings } from './settings';
import { databaseAddress } from './testing/copyFirm';
import { startMailServer, type MailServer } from './testing/mailServer';

const ROOT = path.join(__dirname, '../..');

let project: TestBackend;
let database: Connections;
let mailServer: MailServer;
let server: ChildProcess;
let address: string;
let printed = '';
beforeAll(async () => {
  project = await startTestBackend();
  const databaseUrl = databaseAddress(project.folder, 'postgres');
  database = new Connections(databaseUrl);
  mailServer = await startMailServer(1);
  const port = await freePort();
  address = `http://127.0.0.1:${port}`;
  server = spawn('npm', ['run', 'serve'], {
    cwd: ROOT,
    env: {
      ...process.env,
      EXPO_PUBLIC_SUPABASE_URL: project.url,
      EXPO_PUBLIC_SUPABASE_ANON_KEY: project.publicKey,
      EXPO_PUBLIC_SERVER_URL: address,
      SUPABASE_SECRET_KEY: project.serviceKey,
      DATABASE_URL: databaseUrl,
      MAIL_URL: mailServer.url,
      MAIL_FROM: 'office@sentrova.test',
      PORT: String(port),
    },
  });
  for (const output of [server.stdout!, server.stderr!]) output.on('data', (text) => (printed += text));
  await until(() => /runs on port/.test(printed));
});
afterAll(async () => {
  server.kill('SIGKILL');
  mailServer.close();
  await database.close();
  await project.stop();
});

async function freePort(): Promise<number> {
  const other = createServer();
  await once(other.listen(0, '127.0.0.1'), 'listening');
  const { port } = other.address() as AddressInfo;
  await new Promise((resolve) => other.close(resolve));
  return port;
}

async function until(isSo: () => boolean | Promise<boolean>): Promise<void> {
  while (!(await isSo())) {
    if (server.exitCode !== null) throw new Error(`The server has ended:\n${printed}`);
    await wait(50);
  }
}

async function call(name: string, body: object, token = project.publicKey) {
  const answer = await fetch(`${address}/functions/v1/${name}`, {
    method: 'POST',
    headers: { apikey: project.publicKey, authorization: `Bearer ${token}` },
    body: JSON.stringify(body),
  });
  return (await answer.json()) as Record<string, unknown>;
}

test("the server names what it can't do", () => {
  expect(printed).toContain('Reports about the app reach nobody: REPORTS_TO not set');
  expect(printed).not.toContain('MAIL_URL');
});

test('a file that the app lacks is not found', async () => {
  expect((await fetch(`${address}/missing.png`)).status).toBe(404);
});

test('a mail to an address that nobody has is forgotten', async () => {
  await database.asOwner((sql) => writeLetter(sql, { to: 'gone@sentrova.test', subject: 'Hello' }));
  await until(async () => {
    const { rows } = await database.asOwner((sql) => sql.query('select from letters.waiting'));
    return rows.length === 0;
  });
  expect(printed).toContain('gone@sentrova.test is refused');
});

test('a password that breaks the database’s address is named, and not just called invalid', () => {
  const settings = {
    EXPO_PUBLIC_SUPABASE_URL: project.url,
    EXPO_PUBLIC_SUPABASE_ANON_KEY: project.publicKey,
    EXPO_PUBLIC_SERVER_URL: address,
    SUPABASE_SECRET_KEY: project.serviceKey,
    DATABASE_URL: 'postgresql://postgres:night#shift@localhost:6543/postgres',
  };
  expect(() => readSettings(settings)).toThrow('DATABASE_URL isn’t an address');
});

test('a mail that the mail service has no time for arrives at the next try', async () => {
  await call('auth-forgot-password', { email: 'maya@sentrova.test' });
  await until(() => mailServer.refused() === 1);
  // The next try comes after a minute.
  await until(async () => {
    await database.asOwner((sql) => sql.query('update letters.waiting set next_try_at = now()'));
    return mailServer.mails.length > 0;
  });
  expect(mailServer.mails[0]).toMatch(/^To: maya@sentrova\.test$/m);
  expect(mailServer.mails[0]).toContain('token_hash');
});

test('a server that is told to end answers first what it was asked', async () => {
  const shift = { bubble_id: 'a', provider: GRACE, status: 'Assigned' };
  const service = project.serviceClient();
  await service.from('timesheets').delete().neq('status', '').throwOnError();
  await service.from('shifts').delete().eq('provider', GRACE).throwOnError();
  await service
    .from('shifts')
    .insert({ ...shift, shift_start_date: inHours(0), shift_end_date: inHours(8) })
    .throwOnError();
  const grace = await project.signedIn('grace@sentrova.test');
  const token = (await grace.auth.getSession()).data.session!.access_token;

  let checkIn: Promise<Record<string, unknown>>;
  await database.asOwner(async (sql) => {
    await sql.query("select from shifts where bubble_id = 'a' for update");
    checkIn = call('shift-check-in', { shift_id: 'a', latitude: 40.5, longitude: -74 }, token);
    await until(async () => {
      const { rows } = await sql.query("select from pg_stat_activity where wait_event_type = 'Lock'");
      return rows.length > 0;
    });
    server.kill('SIGTERM');
    await until(() =>
      fetch(address).then(
        () => false,
        () => true,
      ),
    );
  });
  const ended = once(server, 'exit');
  expect(await checkIn!).toMatchObject({ ok: true });
  await ended;
});
