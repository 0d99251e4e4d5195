/** @jest-environment ./src/testing/withBackend.ts */
import type { LegacyUserId } from '@/lib/ids';
import { uploadFile } from '@/services/pictures/uploadFile';
import {
  getCurrentAuthUserId,
  getDataClient,
  getOwnSession,
  invokeEdgeFunction,
} from '@/services/supabaseData';
import { viewAs } from '@/services/viewedPerson';
import { backend, signIn } from '@/testing/backend';

import { impersonateUser } from './impersonation';

const MAYAS_LEGACY_ID = '1700000000000x000000000000000001' as LegacyUserId;
const REFUSED = { error: { code: '42501' } };

test('an administrator who looks on as a medic is shown what she is shown, and changes nothing', async () => {
  const ada = await signIn('ada@sentrova.test');
  const { access_token } = await getOwnSession();
  const { chatToken, chatUserId: maya } = await impersonateUser(access_token, MAYAS_LEGACY_ID);
  const authors = async () => {
    const { data } = await getDataClient().rpc('feed_page', { p_list: 'mine', p_limit: 20 }).throwOnError();
    return new Set(data.map(({ author_id }) => author_id));
  };
  expect(await authors()).not.toContain(maya);

  // The first token for Maya's view has expired, so a new one is fetched.
  viewAs(access_token.replace(/.{9}$/, 'xxxxxxxxx'), async () => chatToken);
  expect(await authors()).toEqual(new Set([maya]));
  expect(await getCurrentAuthUserId()).toBe(maya);
  // Only schedulers see the waiting bids, and Maya is none.
  expect((await getDataClient().rpc('pending_approval_groups')).data ?? []).toEqual([]);

  const { data: shift } = await backend.serviceClient().from('shifts').select('bubble_id').limit(1).single();
  const change = { notes: 'Hers?' };
  expect(
    await getDataClient().from('shifts').update(change).eq('bubble_id', shift!.bubble_id!),
  ).toMatchObject(REFUSED);
  expect(await getDataClient().rpc('set_theme_mode', { p_mode: 'dark' })).toMatchObject(REFUSED);
  expect((await invokeEdgeFunction('shift-check-in', { body: {} })).error).toBeTruthy();
  const photo = { bucket: 'feed-images', path: `${maya}/1.jpg`, uri: 'file:1', mimeType: 'image/jpeg' };
  await expect(uploadFile(photo)).rejects.toThrow(/as somebody else/);
  // The phone's own session is still Ada's.
  expect((await getOwnSession()).user.id).toBe(ada);

  viewAs(null);
  expect(await authors()).not.toContain(maya);
});
