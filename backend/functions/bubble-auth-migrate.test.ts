import { MAYA, MILO } from '../../src/testing/people';
import { DEMO_PASSWORD, startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
let token: string;
beforeAll(async () => {
  backend = await startTestBackend();
  const answer = await fetch(`${backend.url}/api/1.1/wf/login`, {
    method: 'POST',
    body: JSON.stringify({ email: 'milo@sentrova.test', password: DEMO_PASSWORD }),
  });
  ({ token } = ((await answer.json()) as { response: { token: string } }).response);
});
afterAll(() => backend.stop());

async function migrate(changes: Record<string, string> = {}) {
  const body = {
    email: 'milo@sentrova.test',
    bubble_token: token,
    bubble_user_id: MILO,
    new_password: 'my own words',
    ...changes,
  };
  const { data, error } = await backend.client().functions.invoke('bubble-auth-migrate', { body });
  return error ? { status: error.context.status, ...(await error.context.json()) } : data;
}

test.each([
  ['a made-up token', { bubble_token: 'made up' }],
  ["somebody else's id", { bubble_user_id: MAYA }],
  ["somebody else's address", { email: 'hana@sentrova.test' }],
])('%s gets no account', async (_, changes) => {
  expect(await migrate(changes)).toMatchObject({ status: 401, error: expect.any(String) });
});

test('an account is made once, with the typed password', async () => {
  expect(await migrate({ new_password: 'short' })).toMatchObject({
    status: 400,
    error: 'Password should be at least 6 characters.',
  });
  // A stranger who signed up with Milo's address first doesn't keep him out.
  const stranger = { email: 'milo@sentrova.test', password: 'not his words' };
  await backend.client().auth.signUp(stranger);
  const { user_id: id } = await migrate();
  await expect(backend.signedIn(stranger.email, stranger.password)).rejects.toThrow();
  const milo = await backend.signedIn('milo@sentrova.test', 'my own words');
  const { data } = await milo.from('users').select('full_name').eq('auth_user_id', id);
  expect(data).toEqual([{ full_name: 'Milo Grant' }]);

  expect(await migrate({ new_password: 'other words' })).toMatchObject({ status: 409 });
  await expect(backend.signedIn('milo@sentrova.test', 'other words')).rejects.toThrow();
});
