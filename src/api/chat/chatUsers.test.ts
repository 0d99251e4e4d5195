/** @jest-environment ./src/testing/withBackend.ts */
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import { searchChatUsers, syncChatUserAttributes } from './chatUsers';

test('finds colleagues by a part of their name, and those of a level', async () => {
  await signIn('ada@sentrova.test');
  const names = async (...search: Parameters<typeof searchChatUsers>) =>
    (await searchChatUsers(...search)).map(({ displayName }) => displayName);
  expect(await names(' MA ')).toEqual(['Marcus Hale', 'Maya Torres', 'Sofia Marsh', 'Uma Fields']);
  expect(await names('ma', 1)).toEqual(['Marcus Hale']);
  expect(await names('', 20, 7)).toEqual(['Ada Novak', 'Elena Brooks']);
  expect(await names('%')).toEqual([]);
  // The colleague with this name is deactivated.
  expect(await names('frost')).toEqual([]);
});

test('people add to their own entry, but give themselves no other name and no rights', async () => {
  const log = jest.spyOn(console, 'log').mockImplementation();
  const maya = await signIn('maya@sentrova.test');
  const owen = (await searchChatUsers('owen'))[0]!.id;
  for (const id of [maya, owen]) {
    const attributes = {
      displayName: 'Ada Novak',
      avatarUrl: 'https://x/storage/v1/object/public/profile-photos/me.jpg',
      role: 'Physician',
      userLevel: 10,
    };
    await syncChatUserAttributes(id, attributes);
  }
  await syncChatUserAttributes(maya, {});
  await syncChatUserAttributes(maya, { avatarUrl: 'https://evil.test/who-looks.png' });
  await getDataClient().rpc('update_my_activity_heartbeat', { p_action: 'Dashboard' }).throwOnError();
  expect(log).toHaveBeenCalledTimes(3);

  const { data } = await backend
    .serviceClient()
    .from('chat_users')
    .select('display_name, avatar_url, role, user_level')
    .in('id', [maya, owen])
    .order('user_level');
  expect(data).toEqual([
    {
      display_name: 'Maya Torres',
      avatar_url: `${backend.url}/storage/v1/object/public/profile-photos/me.jpg`,
      role: 'EMT',
      user_level: 2,
    },
    { display_name: 'Owen Reid', avatar_url: null, role: 'Paramedic', user_level: 3 },
  ]);
});
