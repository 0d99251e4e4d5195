import { MAYA, MILO } from '../../src/testing/people';
import { DEMO_PASSWORD, startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

async function migrate(changes: Record<string, string> = {}) {
  const body = {
    email: 'milo@sentrova.test',
    bubble_user_id: MILO,
    new_password: DEMO_PASSWORD,
    ...changes,
  };
  const { data, error } = await backend.client().functions.invoke('bubble-auth-migrate', { body });
  return error ? { status: error.context.status, ...(await error.context.json()) } : data;
}

test.each([
  ['a wrong password', { new_password: 'a guess' }],
  ["somebody else's id", { bubble_user_id: MAYA }],
  ["somebody else's address", { email: 'hana@sentrova.test' }],
])('%s gets no account', async (_, changes) => {
  expect(await migrate(changes)).toMatchObject({ status: 401, error: expect.any(String) });
});

test('an account is made once, with the typed password, and is in the chats of its events', async () => {
  const service = backend.serviceClient();
  const { data: shift } = await service
    .from('shifts')
    .select('event')
    .match({ provider: MILO, status: 'Assigned' })
    .limit(1)
    .single()
    .throwOnError();
  const { data: event } = await service
    .from('events')
    .select('id')
    .eq('bubble_id', shift.event)
    .single()
    .throwOnError();
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const chat = { p_type: 'event', p_name: 'All Staff', p_event_id: event.id, p_channel_type: 'all_staff' };
  const { data: thread } = await sofia.rpc('create_thread', chat).throwOnError();

  // A stranger who signed up with Milo's address first doesn't keep him out.
  const stranger = { email: 'milo@sentrova.test', password: 'not his words' };
  await backend.client().auth.signUp(stranger);
  const { user_id: id } = await migrate();
  await expect(backend.signedIn(stranger.email, stranger.password)).rejects.toThrow();
  const milo = await backend.signedIn('milo@sentrova.test');
  const { data } = await milo.from('users').select('full_name').eq('auth_user_id', id);
  expect(data).toEqual([{ full_name: 'Milo Grant' }]);
  const { data: chats } = await milo.from('threads').select('name').eq('id', thread).throwOnError();
  expect(chats).toEqual([{ name: 'All Staff' }]);

  expect(await migrate()).toMatchObject({ status: 409 });
});
