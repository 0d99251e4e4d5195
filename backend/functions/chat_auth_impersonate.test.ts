import { randomUUID } from 'node:crypto';

import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

async function legacyIdOf(email: string): Promise<string> {
  const { data } = await backend
    .serviceClient()
    .from('users')
    .select('bubble_user_id')
    .eq('email', email)
    .single();
  return data!.bubble_user_id as string;
}

async function ask(token: string, body: object) {
  const response = await fetch(`${backend.url}/functions/v1/chat_auth_impersonate`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, apikey: backend.publicKey },
    body: JSON.stringify(body),
  });
  return { status: response.status, answer: (await response.json()) as Record<string, unknown> };
}

async function tokenOf(email: string): Promise<string> {
  const client = await backend.signedIn(email);
  return (await client.auth.getSession()).data.session!.access_token;
}

test('an administrator gets a token that acts as the person', async () => {
  const targetBubbleUserId = await legacyIdOf('maya@sentrova.test');
  const { status, answer } = await ask(await tokenOf('ada@sentrova.test'), { targetBubbleUserId });
  expect(status).toBe(200);
  expect(answer).toMatchObject({ display_name: 'Maya Torres', user_level: 2, email: 'maya@sentrova.test' });

  const asPerson = await ask(answer.access_token as string, { targetBubbleUserId });
  expect(asPerson.status).toBe(403);

  // The granted token can read and not write.
  const headers = { apikey: backend.publicKey, authorization: `Bearer ${answer.access_token as string}` };
  const read = await fetch(`${backend.url}/rest/v1/tasks?select=id`, { headers });
  expect(await read.json()).not.toEqual([]);
  const changed = await fetch(`${backend.url}/rest/v1/tasks?status=eq.open`, {
    method: 'PATCH',
    headers: { ...headers, 'content-type': 'application/json' },
    body: JSON.stringify({ status: 'done' }),
  });
  expect(changed.status).toBe(403);
  // Nor can the token write through procedures, to stored files or to the person's account.
  const linking = await fetch(`${backend.url}/rest/v1/rpc/begin_google_link`, { method: 'POST', headers });
  expect(linking.status).toBe(403);
  const password = await fetch(`${backend.url}/auth/v1/user`, {
    method: 'PUT',
    headers,
    body: JSON.stringify({ password: 'known to Ada' }),
  });
  expect(password.status).toBe(403);
  const { sub } = JSON.parse(atob((answer.access_token as string).split('.')[1]!)) as { sub: string };
  const added = await fetch(`${backend.url}/storage/v1/object/training-documents/${sub}/card.pdf`, {
    method: 'POST',
    headers: { ...headers, 'content-type': 'application/pdf' },
    body: 'card',
  });
  expect(await added.json()).toMatchObject({ message: expect.stringContaining('row-level security') });
});

test('who looks at what as somebody else is on record, under their own name', async () => {
  const { data: people } = await backend
    .serviceClient()
    .from('users')
    .select('auth_user_id')
    .in('email', ['ada@sentrova.test', 'owen@sentrova.test'])
    .order('email')
    .throwOnError();
  const [ada, owen] = people.map(({ auth_user_id }) => auth_user_id as string);
  const targetBubbleUserId = await legacyIdOf('owen@sentrova.test');
  const { answer } = await ask(await tokenOf('ada@sentrova.test'), { targetBubbleUserId });
  const opened = { event: 'navigation', entity_type: 'charts', entity_id: 'of a patient' };
  await fetch(`${backend.url}/functions/v1/log-client-event`, {
    method: 'POST',
    headers: { authorization: `Bearer ${answer.access_token as string}`, apikey: backend.publicKey },
    body: JSON.stringify({
      client: 'mobile',
      events: [{ ...opened, occurred_at: new Date(), trace_id: randomUUID() }],
    }),
  });
  const events = backend.serviceClient().from('client_events');
  const { data: told } = await events
    .select('event, entity_type, entity_id')
    .eq('auth_user_id', ada!)
    .in('entity_id', [owen!, opened.entity_id])
    .order('received_at')
    .throwOnError();
  expect(told).toEqual([{ event: 'impersonation', entity_type: 'users', entity_id: owen }, opened]);
});

test('nobody else does, whatever the request claims', async () => {
  const targetBubbleUserId = await legacyIdOf('ada@sentrova.test');
  for (const token of [await tokenOf('elena@sentrova.test'), backend.publicKey]) {
    const { status, answer } = await ask(token, { targetBubbleUserId, user_level: 10 });
    expect([401, 403]).toContain(status);
    expect(answer).toEqual({ error: expect.any(String) });
  }
});

test('says why a person cannot be viewed', async () => {
  const token = await tokenOf('ada@sentrova.test');
  const onlyLegacy = await legacyIdOf('milo@sentrova.test');
  expect(await ask(token, { targetBubbleUserId: 'nobody' })).toMatchObject({ status: 404 });
  expect(await ask(token, { targetBubbleUserId: onlyLegacy })).toMatchObject({ status: 409 });
});

test('whoever is deactivated meanwhile sees nothing more as somebody else', async () => {
  const users = backend.serviceClient().from('users');
  await users.update({ user_level: 10 }).eq('email', 'elena@sentrova.test').throwOnError();
  const targetBubbleUserId = await legacyIdOf('maya@sentrova.test');
  const { answer } = await ask(await tokenOf('elena@sentrova.test'), { targetBubbleUserId });
  const headers = { apikey: backend.publicKey, authorization: `Bearer ${answer.access_token as string}` };
  const read = async () =>
    (await fetch(`${backend.url}/rest/v1/shifts?select=bubble_id`, { headers })).json();
  expect(await read()).not.toEqual([]);
  await users.update({ disabled: true }).eq('email', 'elena@sentrova.test').throwOnError();
  expect(await read()).toEqual([]);
});
