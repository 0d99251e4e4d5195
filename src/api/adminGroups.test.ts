/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '../testing/backend';

import {
  addGroupMember,
  createAdminGroup,
  deleteAdminGroup,
  fetchAllGroups,
  fetchGroupMembers,
  fetchUserGroupMemberships,
  removeGroupMember,
  updateAdminGroup,
  updateGroupFlags,
  updateMemberRole,
} from './adminGroups';

const REFUSED = { code: '42501' };
const ids: Record<string, string> = {};

beforeAll(async () => {
  const { data } = await backend.serviceClient().from('chat_users').select('id, first_name');
  for (const { id, first_name } of data!) ids[(first_name as string).toLowerCase()] = id as string;
});

test('the admin of a team that texts looks after all teams', async () => {
  await signIn('dario@sentrova.test');
  const { id } = await createAdminGroup({ name: 'Fleet', slug: 'fleet', callsActive: true });
  await addGroupMember(id, ids.maya!, 'moderator');
  await addGroupMember(id, ids.owen!, 'member');
  await addGroupMember(id, ids.owen!, 'admin');
  await updateAdminGroup(id, { description: 'Carts and vans' });
  await updateGroupFlags(id, { smsActive: true });
  expect((await fetchAllGroups()).map(({ name, memberCount }) => [name, memberCount])).toEqual([
    ['Fleet', 2],
    ['Operations', 3],
    ['Scheduling', 2],
  ]);
  const roles = async () => (await fetchGroupMembers(id)).map(({ displayName, role }) => [displayName, role]);
  expect(await roles()).toEqual([
    ['Owen Reid', 'admin'],
    ['Maya Torres', 'moderator'],
  ]);
  expect(await fetchUserGroupMemberships(ids.owen!)).toEqual([
    {
      groupId: id,
      groupName: 'Fleet',
      slug: 'fleet',
      smsActive: true,
      callsActive: true,
      briefingActive: false,
      escalationActive: false,
      role: 'admin',
    },
  ]);

  await updateMemberRole(id, ids.owen!, 'member');
  await removeGroupMember(id, ids.maya!);
  expect(await roles()).toEqual([['Owen Reid', 'member']]);
  await deleteAdminGroup(id);
  expect(await fetchUserGroupMemberships(ids.owen!)).toEqual([]);
});

test('whoever joins or leaves a team, or whose team begins to text, hears of it', async () => {
  await signIn('dario@sentrova.test');
  const { id } = await createAdminGroup({ name: 'Night', slug: 'night' });
  const news = () => backend.serviceClient().from('access_changes');
  for (const change of [
    () => addGroupMember(id, ids.maya!, 'member'),
    () => updateGroupFlags(id, { smsActive: true }),
    () => deleteAdminGroup(id),
  ]) {
    await news().delete().not('account', 'is', null).throwOnError();
    await change();
    expect((await news().select('account')).data).toEqual([{ account: ids.maya }]);
  }
});

test('nobody else takes part in a team by themself', async () => {
  await signIn('maya@sentrova.test');
  const { id } = (await fetchAllGroups())[0]!;
  await expect(addGroupMember(id, ids.maya!, 'admin')).rejects.toMatchObject(REFUSED);
  await expect(updateGroupFlags(id, { smsActive: false })).rejects.toMatchObject(REFUSED);
  await expect(updateMemberRole(id, ids.dario!, 'member')).rejects.toMatchObject(REFUSED);
  await removeGroupMember(id, ids.dario!);
  expect(await fetchGroupMembers(id)).toHaveLength(3);
});
