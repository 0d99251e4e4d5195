import type { FunctionCall } from '../server/functions/call';
import { startTestBackend, type TestBackend } from '../testing';
import { passwordPage } from './people/passwordPage';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

async function ask(email: string, origin?: string): Promise<unknown> {
  const answer = await fetch(`${backend.url}/functions/v1/auth-forgot-password`, {
    method: 'POST',
    headers: { authorization: `Bearer ${backend.publicKey}`, ...(origin && { origin }) },
    body: JSON.stringify({ email }),
  });
  return { status: answer.status, body: await answer.text() };
}

async function linksTo(email: string): Promise<string[]> {
  const headers = { apikey: backend.serviceKey };
  const mails = await fetch(`${backend.url}/local/mail`, { headers });
  return ((await mails.json()) as { to: string; link: string }[])
    .filter(({ to }) => to === email)
    .map(({ link }) => link);
}

test('the mailed link leads to a page that opens the app, once, for whoever has the address', async () => {
  await ask(' Maya@Sentrova.test ');
  const [page] = await linksTo('maya@sentrova.test');
  expect(page).toMatch(`${backend.url}/new-password?`);
  const content = await (await fetch(page!)).text();
  const link = new URL(/href="(sentrova:\/\/reset-password\?[^"]+)"/.exec(content)![1]!);

  const { auth } = backend.client();
  const grant = { type: 'recovery', token_hash: link.searchParams.get('token_hash')! } as const;
  expect((await auth.verifyOtp(grant)).data.user?.email).toBe('maya@sentrova.test');
  expect((await auth.verifyOtp(grant)).error?.code).toBe('otp_expired');
});

test('a browser gets a link to its own page, but only on this machine', async () => {
  await ask('grace@sentrova.test', 'http://localhost:8081');
  await ask('owen@sentrova.test', 'https://elsewhere.example');
  const links = [...(await linksTo('grace@sentrova.test')), ...(await linksTo('owen@sentrova.test'))];
  expect(links).toEqual([
    expect.stringMatching(/^http:\/\/localhost:8081\/reset-password\?token_hash=/),
    expect.stringContaining(`${backend.url}/new-password?token_hash=`),
  ]);
});

test.each([
  ['https://app.firm.test', '/reset-password'],
  ['http://localhost:9', '/new-password'],
  ['https://elsewhere.example', '/new-password'],
  [null, '/new-password'],
])('a link that %s asks for leads to the firm’s own server', (page, path) => {
  const request = new Request('http://proxy', page ? { headers: { origin: page } } : {});
  const call = { backend: { origin: 'https://app.firm.test' }, request } as FunctionCall;
  expect(passwordPage(call, 'a')).toBe(`https://app.firm.test${path}?token_hash=a`);
});

test('who is still at the older back end can choose a new password there, whoever signed up as them', async () => {
  const address = { email: 'milo@sentrova.test', password: 'not Milo at all' };
  expect((await backend.client().auth.signUp(address)).error).toBeNull();
  await ask('milo@sentrova.test');
  expect(await linksTo('milo@sentrova.test')).toEqual([expect.stringContaining('/choose-password?code=')]);
});

test('strangers who ask again and again cause one mail a minute, and its link goes on working', async () => {
  await Promise.all(Array.from({ length: 5 }, () => ask('hana@sentrova.test')));
  const links = await linksTo('hana@sentrova.test');
  expect(links).toHaveLength(1);
  const token_hash = new URL(links[0]!).searchParams.get('token_hash')!;
  const { error } = await backend.client().auth.verifyOtp({ type: 'recovery', token_hash });
  expect(error).toBeNull();
});

test('the answer does not tell whether anybody has the address', async () => {
  expect(await ask('nobody@sentrova.test')).toEqual(await ask('maya@sentrova.test'));
  expect(await linksTo('nobody@sentrova.test')).toEqual([]);
});
