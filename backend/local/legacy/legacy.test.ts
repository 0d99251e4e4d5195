import { DEMO_PASSWORD, startTestBackend, type TestBackend } from '../../testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

async function ask(method: string, path: string, token: string | null, body?: unknown) {
  const answer = await fetch(`${backend.url}/api/1.1/${path}`, {
    method,
    headers: { 'content-type': 'application/json', ...(token ? { authorization: `Bearer ${token}` } : {}) },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  const text = await answer.text();
  return { status: answer.status, body: text ? JSON.parse(text) : null };
}

async function signIn(email: string, password = DEMO_PASSWORD) {
  const { status, body } = await ask('POST', 'wf/login', null, { email, password });
  expect(status).toBe(200);
  return body.response as { token: string; user_id: string; expires: number };
}

test('a password gives a token that opens the person’s record', async () => {
  const { token, user_id, expires } = await signIn('Maya@Sentrova.test');
  expect(expires).toBeGreaterThan(3600);
  const { body } = await ask('GET', `obj/user/${user_id}`, token);
  expect(body.response).toMatchObject({
    _id: user_id,
    'First Name': 'Maya',
    'Created Date': expect.any(Number),
  });
});

test('a wrong password and an unknown address are refused alike', async () => {
  const wrong = await ask('POST', 'wf/login', null, { email: 'maya@sentrova.test', password: 'guess' });
  const unknown = await ask('POST', 'wf/login', null, { email: 'nobody@sentrova.test', password: 'guess' });
  expect(wrong.status).toBe(401);
  expect(unknown).toEqual(wrong);
});

test.each([
  ['GET', 'obj/user', null, 401],
  ['GET', 'obj/user', 'made-up', 401],
  ['POST', 'wf/create-project-v2', null, 401],
  ['GET', 'obj/accounts', 'mine', 404],
  ['GET', 'obj/sessions', 'mine', 404],
  ['GET', 'obj/user"; drop table public.users; --', 'mine', 404],
  ['GET', 'obj/user/nobody', 'mine', 404],
  ['GET', 'obj/%E0%A4%A', 'mine', 404],
  ['GET', 'obj/user?sort_field=password', 'mine', 400],
  ['GET', 'obj/user?constraints=nonsense', 'mine', 400],
  ['GET', 'obj/user?limit=-1', 'mine', 400],
  ['DELETE', 'obj/user/nobody', 'mine', 403],
  ['POST', 'wf/no-such-workflow', 'mine', 404],
  ['POST', 'wf/..%2Ffunctions%2Flog-client-event', 'mine', 404],
])('%s %s with the token %s is answered %i', async (method, path, token, status) => {
  const own = token === 'mine' ? (await signIn('maya@sentrova.test')).token : token;
  const answer = await ask(method, path, own);
  expect(answer).toMatchObject({ status, body: { statusCode: status, message: expect.any(String) } });
});

test('records are searched by their display names and read page by page', async () => {
  const { token } = await signIn('maya@sentrova.test');
  const search = (query: Record<string, string>) =>
    ask('GET', `obj/user?${new URLSearchParams(query)}`, token);

  const first = await search({ sort_field: 'First Name', descending: 'true', limit: '2' });
  const next = await search({ sort_field: 'First Name', descending: 'true', limit: '2', cursor: '2' });
  const names = [...first.body.response.results, ...next.body.response.results].map(
    (user) => user['First Name'],
  );
  expect(names).toEqual([...names].sort().reverse());
  expect(new Set(names).size).toBe(4);
  expect(first.body.response.remaining - next.body.response.remaining).toBe(2);

  const constraints = JSON.stringify([
    { key: 'Last Name', constraint_type: 'equals', value: 'Torres' },
    { key: 'Created Date', constraint_type: 'less than', value: Date.now() },
    { key: 'Email', constraint_type: 'in', value: ['maya@sentrova.test', 'owen@sentrova.test'] },
  ]);
  const found = await search({ constraints });
  expect(found.body.response).toMatchObject({ cursor: 0, count: 1, remaining: 0 });
  expect(found.body.response.results[0]['First Name']).toBe('Maya');

  const endless = [{ key: 'Email', constraint_type: 'in', value: '['.repeat(3000) }];
  expect((await search({ constraints: JSON.stringify(endless) })).status).toBe(400);
  expect((await search({ constraints })).status).toBe(200);
});

test('people change the open fields of their own record only', async () => {
  const maya = await signIn('maya@sentrova.test');
  const owen = await signIn('owen@sentrova.test');
  const change = (id: string, fields: object) => ask('PATCH', `obj/user/${id}`, maya.token, fields);

  expect((await change(maya.user_id, { Phone: '2125550199', phone_e164: '+12125550199' })).status).toBe(204);
  expect((await change(owen.user_id, { Phone: '2125550199' })).status).toBe(403);
  expect((await change(maya.user_id, { Email: 'other@sentrova.test' })).status).toBe(403);

  const { body } = await ask('GET', `obj/user/${maya.user_id}`, owen.token);
  expect(body.response).toMatchObject({ Phone: '2125550199', Email: 'maya@sentrova.test' });
});

test('the link in a reset mail sets a new password, once, and ends the old sign-ins', async () => {
  const { token } = await signIn('ruben@sentrova.test');
  const milo = await signIn('milo@sentrova.test');
  await ask('POST', 'wf/reset-pw', token, { email: 'Milo@sentrova.test' });
  const mails = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const { link } = (await mails.json()).find((mail: { to: string }) => mail.to === 'milo@sentrova.test');

  const choose = () => fetch(link, { method: 'POST', body: new URLSearchParams({ password: 'day-shift' }) });
  expect(await (await fetch(link)).text()).toContain('<form');
  expect((await choose()).status).toBe(200);
  expect((await choose()).status).toBe(400);
  await signIn('milo@sentrova.test', 'day-shift');
  expect((await ask('GET', 'obj/user', milo.token)).status).toBe(401);
});
