/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { getOwnSession } from '@/services/supabaseData';
import { viewAs } from '@/services/viewedPerson';
import { backend, signIn } from '@/testing/backend';

import { impersonateUser } from '../impersonation';

import { findOrCreateDM } from './channels';
import { listMessages, sendMessage } from './messages';
import { listThreads, markThreadRead } from './threads';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';

test("an administrator reads somebody's conversations as that person, and leaves no trace there", async () => {
  jest.spyOn(console, 'log').mockImplementation();
  const ada = await signIn('ada@sentrova.test');
  const { data } = await backend
    .serviceClient()
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', 'Maya');
  const session = await getOwnSession();
  const { chatToken, chatUserId: maya } = await impersonateUser(
    session.access_token,
    data![0]!.bubble_user_id,
  );
  const own = (await listThreads(ada)).map(({ id }) => id);
  expect(own).not.toContain(OWEN_AND_MAYA);

  viewAs(chatToken);
  const unread = async () => (await listThreads(maya)).find(({ id }) => id === OWEN_AND_MAYA)?.unreadCount;
  expect(await unread()).toBe(1);
  expect(await listMessages(OWEN_AND_MAYA)).not.toEqual([]);
  await markThreadRead(maya, OWEN_AND_MAYA);
  expect(await unread()).toBe(1);
  const refused = { code: '42501' };
  await expect(sendMessage(maya, OWEN_AND_MAYA, 'Hi', { id: randomUuid() })).rejects.toMatchObject(refused);
  await expect(findOrCreateDM(ada)).rejects.toMatchObject(refused);

  viewAs(null);
  expect((await listThreads(ada)).map(({ id }) => id)).toEqual(own);
});
