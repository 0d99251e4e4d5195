/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { backend, signIn } from '@/testing/backend';

import { clearUserInfoCache, getUserInfo, normalizePhotoUrl, warmCache } from './userInfoCache';

const HALF_AN_HOUR = 30 * 60_000;

test('keeps names for half an hour, also without a network, until the sign-out', async () => {
  await signIn('maya@sentrova.test');
  const { data } = await backend
    .serviceClient()
    .from('chat_users')
    .select('bubble_user_id')
    .eq('first_name', 'Owen')
    .single();
  const owen = data!.bubble_user_id as string;
  const now = jest.spyOn(Date, 'now');
  const begun = Date.now();
  await warmCache([owen, 'nobody']);

  await backend.fault({ kind: 'refuse', path: '/rest/v1/', times: null });
  const known = { name: 'Owen Reid', photo: null };
  expect(await getUserInfo(owen)).toEqual(known);
  expect(await getUserInfo('nobody')).toEqual({ name: 'Unknown', photo: null });
  now.mockReturnValue(begun + HALF_AN_HOUR + 1000);
  expect(await getUserInfo(owen)).toEqual(known);
  await backend.liftFaults();
  await backend
    .serviceClient()
    .from('chat_users')
    .update({ display_name: 'Owen R.' })
    .eq('bubble_user_id', owen);
  expect((await getUserInfo(owen)).name).toBe('Owen R.');

  await clearUserInfoCache();
  expect((await AsyncStorage.getAllKeys()).filter((key) => key.startsWith('@userInfoCache:'))).toEqual([]);
  now.mockRestore();
});

test.each([
  [null, null],
  [' - ', null],
  ['//cdn.test/me.jpg', 'https://cdn.test/me.jpg'],
  ['https://cdn.test/me.jpg', 'https://cdn.test/me.jpg'],
])('the photo %s is shown from %s', (url, shown) => {
  expect(normalizePhotoUrl(url)).toBe(shown);
});
