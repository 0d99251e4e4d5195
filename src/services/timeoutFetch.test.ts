/** @jest-environment ./src/testing/withBackend.ts */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';

import * as config from './config';
import { resetMeter, snapshotMeter } from './reports/usageMeter';
import { phoneClock } from './serverClock';
import { timeoutFetch } from './timeoutFetch';

let server: Server;
let origin: string;
beforeAll(async () => {
  server = createServer((request, response) => {
    if (request.url!.includes('never')) return;
    if (request.url!.includes('empty')) return void response.end();
    response.writeHead(200, { 'content-length': 8 });
    response.write('half');
    if (!request.url!.includes('half')) response.end('full');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

beforeEach(resetMeter);
afterEach(() => jest.restoreAllMocks());

/** Makes every time limit end soon. The returned mock knows how long each should have been. */
function hurry() {
  const { timeout } = AbortSignal;
  return jest.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout.call(AbortSignal, 50));
}

test.each([
  ['/rest/v1/never', 30_000, ''],
  ['/storage/v1/never', 120_000, ''],
  ['/functions/v1/never', 120_000, 'a minute of speech'.repeat(50_000)],
])('gives up on %s after %d ms, as an aborted request', async (path, limit, body) => {
  const limits = hurry();
  await expect(timeoutFetch(origin + path, { method: 'POST', body })).rejects.toMatchObject({
    name: 'AbortError',
  });
  expect(limits).toHaveBeenCalledWith(limit);
  expect(snapshotMeter().rest.count).toBe(0);
});

test("server functions are asked at the firm's own server, whose clock decides nothing", async () => {
  jest.replaceProperty(config, 'SERVER_URL', `${origin}/firm`);
  jest.spyOn(Date, 'now').mockReturnValue(0);
  const ask = async (path: string) => {
    const asked = jest.spyOn(global, 'fetch');
    await timeoutFetch(`${config.SUPABASE_URL}/${path}`);
    return [asked.mock.lastCall![0], phoneClock.current().minutesAhead < 0];
  };
  expect(await ask('functions/v1/half')).toEqual([`${origin}/firm/functions/v1/half`, false]);
  expect(await ask('auth/v1/user')).toEqual([`${config.SUPABASE_URL}/auth/v1/user`, true]);
});

test('gives up on an answer that begins and never ends', async () => {
  hurry();
  const answer = await timeoutFetch(`${origin}/rest/v1/half`);
  await expect(answer.text()).rejects.toThrow();
});

test.each([
  { method: 'GET', path: 'shifts', isRefused: true },
  { method: 'POST', path: 'rpc/open_shifts', isRefused: true },
  { method: 'PATCH', path: 'shifts', prefer: 'return=representation', isRefused: true },
  { method: 'POST', path: 'shifts', prefer: 'resolution=merge-duplicates', isRefused: false },
  { method: 'HEAD', path: 'shifts', isRefused: false },
])(
  'an empty answer is no answer where rows are due: %j',
  async ({ method, path, prefer = '', isRefused }) => {
    const answer = await timeoutFetch(`${origin}/rest/v1/${path}?empty`, { method, headers: { prefer } });
    const text = answer.text();
    await (isRefused
      ? expect(text).rejects.toThrow('Network request failed')
      : expect(text).resolves.toBe(''));
  },
);

test("stops when its caller's own signal does", async () => {
  const caller = new AbortController();
  const answer = timeoutFetch(`${origin}/rest/v1/never`, { signal: caller.signal });
  caller.abort();
  await expect(answer).rejects.toMatchObject({ name: 'AbortError' });
});

test('meters what it sends and receives by kind of endpoint', async () => {
  const bodies = ['tëxt', new Uint8Array(3), new Blob(['12'])];
  for (const body of bodies)
    await timeoutFetch(`${origin}/storage/v1/x?of=/rest/v1/`, { method: 'POST', body });
  await timeoutFetch(new URL(`${origin}/auth/v1/user`));

  const usage = snapshotMeter();
  resetMeter();
  expect(usage.storage).toEqual({ reqBytes: 9, resBytes: 24, count: 3 });
  expect(usage.other).toEqual({ reqBytes: 0, resBytes: 8, count: 1 });
  expect(usage.rest.count).toBe(0);
});
