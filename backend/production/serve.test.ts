import { spawn, type ChildProcess } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { connect, createServer, type AddressInfo } from 'node:net';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';

import { inHours } from '../../src/testing/inHours';
import { GRACE } from '../../src/testing/people';
import { writeLetter } from '../server/outside/letters';
import { startTestBackend, type TestBackend } from '../testing';
import { Connections } from './connections';
import { readSettings } from './settings';
import { databaseAddress } from './testing/copyFirm';
import { startMailServer, type MailServer } from './testing/mailServer';
import { OPTED_OUT, startServices, type Services } from './testing/services';
import { signatureOf } from './telephone';

const ROOT = path.join(__dirname, '../..');
const MAYA = '+12125550101';
const STRANGER = '+16465550199';

let project: TestBackend;
let database: Connections;
let mailServer: MailServer;
let services: Services;
let server: ChildProcess;
let address: string;
let printed = '';
beforeAll(async () => {
  project = await startTestBackend();
  const databaseUrl = databaseAddress(project.folder, 'postgres');
  database = new Connections(databaseUrl);
  mailServer = await startMailServer(1);
  services = await startServices();
  // Maya has written while no server ran, and once before the firm had one.
  await database.asOwner((sql) =>
    sql.query("insert into texting.taken values ('begun', now() - interval '1 hour')"),
  );
  for (const [sid, minutes] of Object.entries({ MM1: 5, SM2: 90 })) {
    const date_sent = new Date(Date.now() - minutes * 60_000).toUTCString();
    services.listed.push({
      sid,
      from: MAYA,
      body: `I'm sick: ${sid}`,
      num_media: sid === 'MM1' ? '1' : '0',
      date_sent,
    });
  }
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
      TWILIO_ACCOUNT_SID: 'AC1',
      TWILIO_AUTH_TOKEN: 'secret',
      TWILIO_URL: services.url,
      EXPO_PUBLIC_TEXTING_NUMBER: '+12125550100',
      STRIPE_SECRET_KEY: 'sk_test_1',
      STRIPE_URL: services.url,
      AI_URL: `${services.url}/v1/`,
      AI_KEY: 'key',
      AI_SPEECH_MODEL: 'model',
      PORT: String(port),
    },
  });
  for (const output of [server.stdout!, server.stderr!]) output.on('data', (text) => (printed += text));
  await until(() => /runs on port/.test(printed));
});
afterAll(async () => {
  server.kill('SIGKILL');
  mailServer.close();
  services.close();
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
  expect(printed).not.toContain('TWILIO');
});

test('a body that is larger than any photo is refused', async () => {
  const body = 'a'.repeat(17 * 1024 * 1024);
  expect((await fetch(`${address}/guardian-auth`, { method: 'POST', body })).status).toBe(413);
});

test('a connection may bring one request early, and ends if it brings more', async () => {
  const ask = async (early: number) => {
    const connection = connect(Number(new URL(address).port), '127.0.0.1');
    const request = (keep: string) =>
      `POST /functions/v1/shift-check-in HTTP/1.1\r\nHost: a\r\nConnection: ${keep}\r\nContent-Length: 2\r\n\r\n{}`;
    connection.write(request('keep-alive').repeat(early) + request('close'));
    return (await text(connection)).match(/^HTTP\S+ \d+/gm) ?? [];
  };
  expect(await ask(1)).toEqual(['HTTP/1.1 401', 'HTTP/1.1 401']);
  expect(await ask(2)).toEqual([]);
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

const tokenOf = async (name: string) =>
  (await (await project.signedIn(`${name}@sentrova.test`)).auth.getSession()).data.session!.access_token;

/** Asks the server as Twilio does. */
function bring(search: string, form: Record<string, string>, secret = 'secret') {
  const signature = signatureOf(`${address}/phone${search}`, form, secret);
  return fetch(`${address}/phone${search}`, {
    method: 'POST',
    headers: { 'x-twilio-signature': signature },
    body: new URLSearchParams(form),
  });
}

async function textsOf(phone: string) {
  const texts = project.serviceClient().from('communication_logs');
  const { data } = await texts
    .select('id, direction, body, status, communication_log_media (content_type)')
    .eq('phone', phone)
    .gt('created_at', new Date(Date.now() - 60_000).toISOString())
    .order('created_at')
    .throwOnError();
  return data;
}

test('a text that came while no server ran arrives, with its files, and older ones are left alone', async () => {
  await until(async () => (await textsOf(MAYA)).length > 0);
  // Twilio doesn't have the third file any more.
  const files = [{ content_type: 'image/png' }, { content_type: 'text/x-vcard' }];
  const arrived = { body: "I'm sick: MM1", communication_log_media: files };
  // Twilio may still bring it, too.
  await bring('', { MessageSid: 'MM1', From: MAYA, Body: "I'm sick: MM1", NumMedia: '0' });
  expect(await textsOf(MAYA)).toMatchObject([arrived]);
});

test('a text waits for a picture that can’t be had or stored for now', async () => {
  const text = { MessageSid: 'MM2', From: MAYA, Body: 'My new license', NumMedia: '3' };
  services.pictureRefusals.push(429);
  expect((await bring('', text)).ok).toBe(false);
  const busy = { statusCode: '503', message: 'Too many connections' };
  await project.fault({ kind: 'refuse', path: '/storage/', times: null, status: 400, body: busy });
  expect((await bring('', text)).ok).toBe(false);
  await project.liftFaults();
  await bring('', text);
  const files = [{ content_type: 'image/png' }, { content_type: 'text/x-vcard' }];
  expect((await textsOf(MAYA)).at(-1)).toMatchObject({ body: text.Body, communication_log_media: files });
});

test('only the telephone service brings texts, and its sender gets the answer', async () => {
  // From Twilio's manual.
  const form = {
    CallSid: 'CA1234567890ABCDE',
    Caller: '+14158675309',
    Digits: '1234',
    From: '+14158675309',
    To: '+18005551212',
  };
  expect(signatureOf('https://mycompany.com/myapp.php?foo=1&bar=2', form, '12345')).toBe(
    'RSOYDt4T1cUTdK1PDd93/VVr8B8=',
  );

  const text = { MessageSid: 'SM3', From: STRANGER, Body: 'Hello & good-bye?', NumMedia: '0' };
  expect((await bring('', text, 'guess')).status).toBe(403);
  expect(await (await bring('', text)).text()).toBe('<Response/>');
  await until(() => services.texts.length > 0);
  expect(services.texts).toMatchObject([
    { To: STRANGER, From: '+12125550100', Body: expect.stringMatching(/which department/i) },
  ]);
  expect((await textsOf(STRANGER))[0]).toMatchObject({ direction: 'inbound', body: text.Body });
});

test('a text goes out once it is stored, and the service reports what became of it', async () => {
  const dario = await tokenOf('dario');
  const send = (to: string) =>
    call('twilio-sms', { to, message: 'Where are you?', channelTag: 'ops' }, dario);
  expect(await send(OPTED_OUT)).toEqual({ error: 'This number has opted out of texts. Call them instead.' });
  expect(await textsOf(OPTED_OUT)).toEqual([]);

  const { id } = await send(STRANGER);
  const sent = services.texts.at(-1)!;
  expect(sent).toMatchObject({ To: STRANGER, StatusCallback: `${address}/phone?id=${id as string}` });
  const report = (MessageStatus: string) =>
    bring(`?id=${id as string}`, { MessageSid: 'SM4', MessageStatus });
  const status = async () => (await textsOf(STRANGER)).find((text) => text.id === id)!.status;
  expect(await status()).toBe('queued');
  await report('undelivered');
  await report('sent');
  expect(await status()).toBe('undelivered');

  // This report comes before the transaction has ended in which the text was sent.
  const early = randomUUID();
  const reported = bring(`?id=${early}`, { MessageSid: 'SM5', MessageStatus: 'delivered' });
  await wait(300);
  const texts = project.serviceClient().from('communication_logs');
  await texts.insert({ id: early, direction: 'outbound', to_number: STRANGER }).throwOnError();
  await reported;
  expect((await textsOf(STRANGER)).at(-1)).toMatchObject({ id: early, status: 'delivered' });
});

test('the crew writes in the child’s chart while a slow telephone service is asked to text the parents', async () => {
  const grace = await project.signedIn('grace@sentrova.test');
  const lena = grace.from('charts').select('id').eq('patient_record', 'Lena Ortiz').single();
  const chart_id = (await lena.throwOnError()).data.id as string;
  const consents = grace.from('guardian_authorizations');
  const request = { chart_id, guardian_name: 'Luis Ortiz', guardian_phone: OPTED_OUT.slice(2) };
  const { id } = (await consents.insert(request).select('id').single().throwOnError()).data;
  const byPhone = { authorize_treatment: true, authorize_transport: true, signature_data: 'M0 0' };
  services.beforeText = async () => {
    const vitals = { chart_id, heart_rate: 90, recorded_at: new Date() };
    await grace.from('chart_vitals').insert(vitals).throwOnError();
    const answer = { ...byPhone, status: 'completed', completion_method: 'verbal' };
    await consents.update(answer).eq('id', id).throwOnError();
  };
  const sent = await call('send-guardian-auth-sms', { authId: id }, await tokenOf('grace'));
  services.beforeText = async () => {};
  expect(sent).toEqual({ error: 'This number has opted out of texts. Call them instead.' });
  const { data: now } = await consents.select('status').eq('id', id).single().throwOnError();
  expect(now.status).toBe('completed');
});

test('a care team reads that a guardian got neither the link nor a message', async () => {
  const service = project.serviceClient();
  const failed = { MessageSid: 'SM5', MessageStatus: 'undelivered' };
  const { data: chart } = await service.from('charts').select('id').limit(1).single().throwOnError();
  const request = { chart_id: chart.id, guardian_phone: '2125550162' };
  const consents = service.from('guardian_authorizations');
  const { data: asked } = await consents.insert(request).select('id').single().throwOnError();
  await bring(`?id=${asked.id}`, failed);
  const { data: now } = await consents.select('status').eq('id', asked.id).single().throwOnError();
  expect(now.status).toBe('sms_failed');

  const messages = service.from('messages');
  const told = messages.select('id, thread_id').like('text', 'The cut is clean%').single();
  const { id, thread_id } = (await told.throwOnError()).data;
  for (let tries = 0; tries < 2; tries++) await bring(`?id=${id}`, failed);
  const { data: lines } = await messages.select('text').match({ thread_id, is_system: true }).throwOnError();
  expect(lines).toEqual([{ text: "The guardian didn't get this text. Call them instead." }]);
});

test('a uniform is paid by somebody who never comes back, and its money goes back once', async () => {
  const service = project.serviceClient();
  const { data: polo } = await service
    .from('products')
    .select('id')
    .eq('name', 'Field Polo')
    .single()
    .throwOnError();
  const items = [{ product_id: polo.id, size: 'M', color: 'Navy', qty: 2 }];
  const maya = await tokenOf('maya');
  const opened = await call('create-checkout-session', { items }, maya);
  expect(await call('create-checkout-session', { items }, maya)).toEqual(opened);
  expect(services.pages).toHaveLength(1);

  const page = services.pages[0]!;
  const checkout = page['metadata[checkout]']!;
  const finish = () => call('refunds-finish', {}, project.serviceKey);
  // Somebody has paid for something else that the firm sells, and named this checkout.
  services.pages.push({ client_reference_id: checkout, isPaid: 'yes' });
  await finish();
  page.isPaid = true;
  await finish();
  await finish();
  const paid = service
    .from('orders')
    .select('bubble_id, order_total, shipping_address')
    .eq('charge_id', 'ch_1');
  const { data: orders } = await paid.throwOnError();
  expect(orders).toEqual([
    {
      bubble_id: `stripe_pi_${checkout}`,
      order_total: 7195,
      shipping_address: 'Maya Torres\n1 Main Street\nNewark, NJ 07102',
    },
  ]);

  const uma = await tokenOf('uma');
  const refund = { action: 'refund', bubble_order_id: orders[0]!.bubble_id, idempotency_key: 'a' };
  services.refuseNextRefund();
  expect(await call('manage-order', refund, uma)).toEqual({ error: 'Refused.' });
  for (let tries = 0; tries < 2; tries++) {
    expect(await call('manage-order', refund, uma)).toMatchObject({ ok: true, amount_cents: 7195 });
  }
  expect(services.refunds).toMatchObject([{ payment_intent: expect.stringMatching(/^pi_/), amount: '7195' }]);
});

test.each([
  ['audio/mp4', 'note.m4a'],
  ['audio/webm;codecs=opus', 'note.webm'],
  ['audio/ogg; codecs=opus', 'note.ogg'],
])('a dictated note of the type %s is sent as %s', async (mimeType, transcript) => {
  const payload = { audioBase64: 'AAAA', mimeType };
  const said = await call(
    'chart-ai-assist',
    { action: 'transcribe_and_clean', payload },
    await tokenOf('grace'),
  );
  expect(said).toEqual({ transcript });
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
  const token = await tokenOf('grace');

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
    server.kill('SIGTERM');
  });
  const ended = once(server, 'exit');
  expect(await checkIn!).toMatchObject({ ok: true });
  await ended;
});
