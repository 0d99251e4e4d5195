import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { Backend } from '../../local/backend';
import { Tokens } from '../../local/tokens';
import { pageAt } from '../pages';
import { startSchedule } from './schedule';
import { functionsService } from './service';

const folder = mkdtempSync(path.join(tmpdir(), 'functions-'));
const functions = path.join(folder, 'functions');
const call = path.join(__dirname, 'call');
mkdirSync(functions);
writeFileSync(path.join(folder, 'outside.ts'), 'export default () => "reached";');
writeFileSync(
  path.join(functions, 'who.ts'),
  'export default ({ caller, body }) => ({ role: caller?.role, userId: caller?.userId, body });',
);
writeFileSync(
  path.join(functions, 'watch.ts'),
  `export const everyMinute = true;
   export default ({ caller, backend }) => backend.watchedBy(caller.role);`,
);
writeFileSync(
  path.join(functions, 'asking.ts'),
  `import { askProject } from ${JSON.stringify(path.join(__dirname, 'askProject'))};
   export default ({ backend }) => askProject(backend, 'POST', 'auth/v1/admin/users', { body: {} });`,
);
writeFileSync(
  path.join(functions, 'broken.ts'),
  'export default () => { throw new Error("inner secret"); };',
);
writeFileSync(
  path.join(functions, 'refusing.ts'),
  `import { FunctionFailure } from ${JSON.stringify(call)};
   export default ({ body }) => { throw new FunctionFailure(409, body.answer); };`,
);
afterAll(() => rmSync(folder, { recursive: true }));

const tokens = new Tokens(folder);
const service = functionsService(functions);
const userToken = tokens.sign({ sub: 'user-1', role: 'authenticated' }, 60);

async function invoke(name: string, body: string, bearer = tokens.publicKey, type = 'application/json') {
  const request = new Request(`http://localhost/functions/v1/${name}`, {
    method: 'POST',
    headers: { apikey: tokens.publicKey, authorization: `Bearer ${bearer}`, 'content-type': type },
    body,
  });
  const answer = await service(request, { tokens } as Backend);
  return { status: answer.status, body: await answer.json() };
}

test('a function sees who calls and what was sent', async () => {
  expect(await invoke('who', '{"a":1}')).toEqual({
    status: 200,
    body: { role: 'anon', userId: null, body: { a: 1 } },
  });
  expect((await invoke('who', '', userToken)).body).toEqual({
    role: 'authenticated',
    userId: 'user-1',
    body: {},
  });
});

test.each([
  ['who', '{', 400, { error: 'The body must be a JSON record' }],
  ['refusing', '{"answer":"Taken"}', 409, { error: 'Taken' }],
  ['refusing', '{"answer":{"ok":false}}', 409, { ok: false }],
  ['watch', '{}', 403, { error: 'Only the server itself does this' }],
  ['missing', '{}', 404, { code: 'NOT_FOUND', message: 'Requested function was not found' }],
  ['..%2Foutside', '{}', 404, { code: 'NOT_FOUND', message: 'Requested function was not found' }],
])('%s with %s is answered %i', async (name, sent, status, body) => {
  expect(await invoke(name, sent)).toEqual({ status, body });
});

test.each([
  ['a list', `{"a":[${'[],'.repeat(100_000)}1]}`, 'application/json'],
  ['a record', `{"a":{${'"":1,'.repeat(100_000)}"":1}}`, 'application/json'],
  ['a form', 'a&'.repeat(100_000), 'application/x-www-form-urlencoded'],
])('%s with 100,000 values is refused, and a text that is as long is not', async (_, sent, type) => {
  expect((await invoke('who', sent, userToken, type)).status).toBe(400);
  expect((await invoke('who', JSON.stringify({ a: sent }), userToken, type)).status).toBe(200);
});

test('a key that the project refuses is named in the log, and no fault of who calls', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation();
  const project = jest
    .spyOn(globalThis, 'fetch')
    .mockResolvedValue(Response.json({ message: 'Invalid API key' }, { status: 401 }));
  expect((await invoke('asking', '{}', userToken)).status).toBe(500);
  expect(log).toHaveBeenCalledWith(
    expect.objectContaining({ message: expect.stringMatching(/secret key: Invalid API key/) }),
  );
  project.mockRestore();
  log.mockRestore();
});

test('a failure that nobody foresaw is logged and keeps its details to itself', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation();
  expect(await invoke('broken', '{}')).toEqual({ status: 500, body: { error: 'Internal server error' } });
  expect(log).toHaveBeenCalledWith(expect.objectContaining({ message: 'inner secret' }));
  log.mockRestore();
});

test('a page for outsiders answers at its own path, without a key', async () => {
  const page = pageAt('/who', functions)!;
  const answer = await page(new Request('http://localhost/who?token=a'), { tokens } as Backend);
  expect(await answer.json()).toEqual({ body: { token: 'a' } });
  expect(pageAt('/nobody', functions)).toBeNull();
  expect(pageAt('/../outside', functions)).toBeNull();
});

test('a function that asks for it is called every minute, by the service, and is finished before the end', async () => {
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick'] });
  const watchedBy = jest.fn();
  const backend = { tokens, origin: 'http://localhost', watchedBy } as unknown as Backend;
  const stop = startSchedule(backend, functions);
  const pass = async (seconds: number) => {
    jest.advanceTimersByTime(seconds * 1000);
    for (let turn = 0; turn < 5; turn += 1) await new Promise(setImmediate);
  };
  await pass(59);
  expect(watchedBy).not.toHaveBeenCalled();
  await pass(61);
  expect(watchedBy.mock.calls).toEqual([['service_role'], ['service_role']]);

  let finish = () => {};
  watchedBy.mockReturnValueOnce(new Promise<void>((resolve) => (finish = resolve)));
  await pass(60);
  const ended = jest.fn();
  const ending = stop().then(ended);
  await pass(60);
  expect(ended).not.toHaveBeenCalled();
  finish();
  await ending;
  expect(watchedBy).toHaveBeenCalledTimes(3);
  jest.useRealTimers();
});
