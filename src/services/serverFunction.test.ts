import { SUPABASE_ANON_KEY } from './config';
import { postToFunction } from './serverFunction';

test('a call from somebody who has yet to sign in carries the project key, which counts only as `apikey`', async () => {
  const send = jest.spyOn(global, 'fetch').mockResolvedValue(new Response('{}'));
  await postToFunction('auth-forgot-password', { email: 'maya@sentrova.test' });
  expect(SUPABASE_ANON_KEY).toBeTruthy();
  expect(send.mock.calls[0]![1]!.headers).toMatchObject({ apikey: SUPABASE_ANON_KEY });
});
