/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import {
  addChannelMembers,
  createChannel,
  deleteThreadPermanent,
  findOrCreateDM,
  getChannelDetails,
  removeChannelMember,
  updateChannel,
  updateMemberRole,
  updateThreadIcon,
} from './channels';
import { syncConnectionToSupabase } from './connections';
import { createEventChat, fetchEventChats, syncEventChatMembers } from './eventChats';
import { sendMessage } from './messages';
import { getPinnedMessages, pinMessage } from './pinnedMessages';
import { fetchArchivedThreads, listThreads } from './threads';
import { archiveThread, unarchiveThread } from './threadSettings';

const REFUSED = { code: '42501' };
const ids: Record<string, string> = {};

beforeAll(async () => {
  const { data } = await backend.serviceClient().from('chat_users').select('id, first_name');
  for (const { id, first_name } of data!) ids[(first_name as string).toLowerCase()] = id as string;
});
beforeEach(() => {
  jest.spyOn(console, 'log').mockImplementation();
});

test('two people have one conversation, whoever begins it', async () => {
  await signIn('grace@sentrova.test');
  await expect(findOrCreateDM(ids.hana!)).rejects.toMatchObject(REFUSED);
  await syncConnectionToSupabase(ids.hana!, 'manual_id');
  const begun = await findOrCreateDM(ids.hana!);
  expect(begun.isNew).toBe(true);
  await signIn('hana@sentrova.test');
  expect(await findOrCreateDM(ids.grace!)).toEqual({ threadId: begun.threadId, isNew: false });
  await expect(findOrCreateDM(ids.hana!)).rejects.toMatchObject(REFUSED);
  await expect(findOrCreateDM(ids.nico!)).rejects.toThrow('deactivated');
  await signIn('vera@sentrova.test');
  await expect(findOrCreateDM(ids.grace!)).rejects.toMatchObject(REFUSED);
});

test('nobody writes to who has left the firm', async () => {
  await signIn('owen@sentrova.test');
  const { threadId } = await findOrCreateDM(ids.grace!);
  const say = () => sendMessage(ids.owen!, threadId, 'Coming?', { id: randomUuid() });
  const leave = (disabled: boolean) =>
    backend.serviceClient().from('chat_users').update({ disabled }).eq('id', ids.grace).throwOnError();
  await say();
  await leave(true);
  await expect(say()).rejects.toMatchObject(REFUSED);
  await leave(false);
});

test('admins run their group, managers put it away, and members leave', async () => {
  await signIn('maya@sentrova.test');
  const group = {
    id: randomUuid(),
    name: ' Night crew ',
    visibilityType: 'private' as const,
    memberIds: [ids.maya!, ids.owen!],
  };
  await expect(createChannel(group)).rejects.toMatchObject(REFUSED);

  await signIn('elena@sentrova.test');
  const { id } = await createChannel(group);
  expect(await createChannel(group)).toMatchObject({ id, type: 'events' });
  await updateChannel(id, { description: 'Who drives?' });
  await updateThreadIcon(id, 'moon');
  await addChannelMembers(id, [ids.grace!]);
  const roles = async () =>
    (await getChannelDetails(id))!.members.map(({ displayName, role }) => [displayName, role]);
  expect(await getChannelDetails(id)).toMatchObject({
    name: 'Night crew',
    description: 'Who drives?',
    icon: 'moon',
  });
  expect(await roles()).toEqual([
    ['Elena Brooks', 'admin'],
    ['Grace Lin', 'member'],
    ['Maya Torres', 'member'],
    ['Owen Reid', 'member'],
  ]);

  await signIn('maya@sentrova.test');
  const message = await sendMessage(ids.maya!, id, 'I do', { id: randomUuid() });
  for (const attempt of [
    () => updateChannel(id, { name: 'Mine' }),
    () => addChannelMembers(id, [ids.hana!]),
    () => removeChannelMember(id, ids.owen!),
    () => updateMemberRole(id, ids.maya!, 'admin', ids.elena!),
    () => pinMessage(id, message.id),
    () => archiveThread(ids.maya!, id, 'events'),
  ]) {
    await expect(attempt()).rejects.toMatchObject(REFUSED);
  }
  await removeChannelMember(id, ids.maya!);
  expect(await getChannelDetails(id)).toBeNull();

  await signIn('elena@sentrova.test');
  await updateMemberRole(id, ids.owen!, 'admin', ids.elena!);
  await signIn('owen@sentrova.test');
  await expect(updateChannel(id, { visibilityType: 'global' })).rejects.toMatchObject(REFUSED);
  await pinMessage(id, message.id);
  expect(await getPinnedMessages(id)).toMatchObject([
    { messageText: 'I do', senderName: 'Maya Torres', pinnedByName: 'Owen Reid' },
  ]);
  await removeChannelMember(id, ids.grace!);
  expect(await roles()).toEqual([
    ['Elena Brooks', 'admin'],
    ['Owen Reid', 'admin'],
  ]);

  // Marcus is a manager who never was a member of this group.
  await signIn('marcus@sentrova.test');
  await expect(deleteThreadPermanent(id, ids.marcus!)).rejects.toMatchObject(REFUSED);
  await archiveThread(ids.marcus!, id, 'events');
  const archived = (await fetchArchivedThreads(ids.marcus!, 6)).find((thread) => thread.id === id);
  expect(archived).toMatchObject({ name: 'Night crew', isArchived: true, memberCount: 2, lastMessage: '' });
  await signIn('owen@sentrova.test');
  await expect(sendMessage(ids.owen!, id, 'Anybody?', { id: randomUuid() })).rejects.toMatchObject(REFUSED);
  await signIn('marcus@sentrova.test');
  await deleteThreadPermanent(id, ids.marcus!);
  await deleteThreadPermanent(id, ids.marcus!);
  expect((await fetchArchivedThreads(ids.marcus!, 6)).map(({ name }) => name)).toEqual(['Last season']);
});

test('there is always somebody who runs a group', async () => {
  const service = backend.serviceClient();
  const memberIds = [ids.hana!, ids.owen!, ids.sofia!, ids.dario!];
  await signIn('elena@sentrova.test');
  const { id } = await createChannel({ name: 'Spare keys', visibilityType: 'private', memberIds });
  const admins = async () => {
    const { data } = await service
      .from('thread_members')
      .select('user_id')
      .match({ thread_id: id, role: 'admin' });
    return data!.map(({ user_id }) => user_id as string);
  };
  await removeChannelMember(id, ids.elena!);
  expect(await admins()).toEqual([ids.sofia]);
  await signIn('sofia@sentrova.test');
  await updateMemberRole(id, ids.sofia!, 'member', ids.sofia!);
  expect(await admins()).toEqual([ids.dario]);
  await service.from('chat_users').update({ disabled: true }).eq('id', ids.dario).throwOnError();
  expect(await admins()).toEqual(expect.arrayContaining([ids.dario, ids.sofia]));
  await service.from('chat_users').update({ disabled: false }).eq('id', ids.dario).throwOnError();
});

test('a new channel has everybody in it to whom it is open', async () => {
  await signIn('elena@sentrova.test');
  const { id } = await createChannel({ name: 'storm-watch', visibilityType: 'global' });
  const members = async () => (await getChannelDetails(id))!.members.map(({ displayName }) => displayName);
  expect(await members()).toEqual(expect.arrayContaining(['Elena Brooks', 'Hana Wells', 'Sofia Marsh']));
  expect(await members()).not.toContain('Vera Stone');
  await updateChannel(id, { divisionVisibility: ['Ostrel Safety'] });
  expect(await members()).toEqual(['Elena Brooks']);
});

test('only those of its states whom it is open to stay in a channel, whichever of the two changes', async () => {
  const { data } = await backend.serviceClient().from('chat_users').select('first_name, home_state_id');
  const homeOf = (name: string) =>
    data!.find(({ first_name }) => first_name === name)!.home_state_id as string;
  await signIn('elena@sentrova.test');
  const { id } = await createChannel({
    name: 'hudson',
    visibilityType: 'regional',
    visibleRegions: [homeOf('Maya'), homeOf('Owen')],
    memberIds: [ids.ruben!],
  });
  const members = async () => (await getChannelDetails(id))!.members.map(({ displayName }) => displayName);
  expect(await members()).toEqual(expect.arrayContaining(['Maya Torres', 'Owen Reid', 'Ruben Castle']));
  await updateChannel(id, { visibleRegions: [homeOf('Maya')] });
  expect(await members()).toEqual(expect.arrayContaining(['Maya Torres', 'Ruben Castle']));
  expect(await members()).not.toContain('Owen Reid');

  const change = (name: string, record: object) =>
    backend.serviceClient().from('users').update(record).eq('first_name', name).throwOnError();
  const homes = { Maya: homeOf('Maya'), Owen: homeOf('Owen') };
  await change('Maya', { home_state_id: homes.Owen });
  await change('Owen', { home_state_id: homes.Maya });
  await change('Ruben', { home_division: 'Ostrel Safety' });
  expect(await members()).toEqual(expect.arrayContaining(['Owen Reid', 'Ruben Castle']));
  expect(await members()).not.toContain('Maya Torres');
  await change('Owen', { disabled: true });
  await change('Owen', { user_level: 1 });
  await change('Owen', { disabled: false });
  expect(await members()).not.toContain('Owen Reid');
  await change('Owen', { user_level: 3, home_state_id: homes.Owen });
  await change('Maya', { home_state_id: homes.Maya });
  await change('Ruben', { home_division: 'Halvoric' });
});

test('whoever runs a channel runs it again once they are back', async () => {
  const service = backend.serviceClient();
  const { data: owen } = await service
    .from('users')
    .select('user_level, home_state_id')
    .eq('first_name', 'Owen')
    .single()
    .throwOnError();
  await signIn('elena@sentrova.test');
  const channel = { visibilityType: 'regional' as const, visibleRegions: [owen.home_state_id as string] };
  const { id } = await createChannel({ name: 'back-again', ...channel });
  await updateMemberRole(id, ids.owen!, 'admin', ids.elena!);
  const role = async () =>
    (await getChannelDetails(id))!.members.find(({ displayName }) => displayName === 'Owen Reid')?.role;
  const change = (record: object) =>
    service.from('users').update(record).eq('first_name', 'Owen').throwOnError();
  await change({ user_level: 1 });
  expect(await role()).toBeUndefined();
  await change({ user_level: owen.user_level, home_state_id: null });
  expect(await role()).toBe('admin');
  await change(owen);
  expect(await role()).toBe('admin');
});

test('asked for again after a lost answer, a group keeps its members and its name', async () => {
  const group = {
    id: randomUuid(),
    name: 'Crew',
    visibilityType: 'private' as const,
    memberIds: [ids.maya!, ids.grace!],
  };
  await signIn('elena@sentrova.test');
  await createChannel(group);
  await createChannel({ ...group, name: 'Night crew', memberIds: [ids.maya!, ids.owen!] });
  const { name, members } = (await getChannelDetails(group.id))!;
  expect([name, ...members.map(({ displayName }) => displayName)]).toEqual([
    'Crew',
    'Elena Brooks',
    'Grace Lin',
    'Maya Torres',
  ]);
  await expect(createChannel({ ...group, id: randomUuid(), name: ' ' })).rejects.toMatchObject({
    code: '22023',
  });
  await signIn('ada@sentrova.test');
  await expect(createChannel(group)).rejects.toMatchObject(REFUSED);
});

test("an event's chat holds whoever works there", async () => {
  await signIn('sofia@sentrova.test');
  const service = backend.serviceClient();
  const { data: shift } = await service
    .from('shifts')
    .select('event, provider')
    .eq('status', 'Confirmed')
    .limit(1)
    .single();
  const { data: event } = await service.from('events').select('id').eq('bubble_id', shift!.event).single();

  const chat = {
    id: randomUuid(),
    name: 'All staff',
    eventId: event!.id as string,
    chatMode: 'all_staff' as const,
  };
  await createEventChat(chat);
  await createEventChat(chat);
  const members = async () => (await getChannelDetails(chat.id))!.members.map(({ id }) => id);
  const { data: worker } = await service
    .from('chat_users')
    .select('id')
    .eq('bubble_user_id', shift!.provider)
    .single();
  expect(await members()).toEqual(expect.arrayContaining([ids.sofia, worker!.id]));
  const { data: marks } = await service
    .from('thread_members')
    .select('last_read_at')
    .eq('thread_id', chat.id);
  expect(marks!.filter(({ last_read_at }) => !last_read_at)).toHaveLength(1);
  const listed = (await fetchEventChats(event!.id)).filter(({ threadId }) => threadId === chat.id);
  expect(listed).toMatchObject([{ name: 'All staff', chatMode: 'all_staff', lastMessageText: '' }]);

  // A phone's request takes a deactivated worker out of the chat. The server adds them again by itself once they are back.
  for (const disabled of [true, false]) {
    await service.from('users').update({ disabled }).eq('bubble_user_id', shift!.provider).throwOnError();
    if (disabled) expect(await syncEventChatMembers(event!.id)).toMatchObject({ membersRemoved: 1 });
  }
  expect(await members()).toContain(worker!.id);

  const setStatus = (status: string) =>
    service
      .from('shifts')
      .update({ status })
      .eq('event', shift!.event)
      .eq('provider', shift!.provider)
      .throwOnError();
  // An archived chat catches up on who works there once it is taken out of the archive.
  for (const status of ['Cancelled', 'Confirmed']) {
    await archiveThread(ids.sofia!, chat.id, 'events');
    await setStatus(status);
    await unarchiveThread(ids.sofia!, chat.id, 'events');
    expect([status, (await members()).includes(worker!.id)]).toEqual([status, status === 'Confirmed']);
  }
  await setStatus('Cancelled');
  expect(await members()).not.toContain(worker!.id);
  for (const ops_poc of [shift!.provider, null]) {
    await service.from('events').update({ ops_poc }).eq('id', event!.id).throwOnError();
    expect((await members()).includes(worker!.id)).toBe(ops_poc !== null);
  }
  expect(await syncEventChatMembers(event!.id)).toMatchObject({ membersAdded: 0, membersRemoved: 0 });
  expect((await listThreads(ids.sofia!)).some(({ id }) => id === chat.id)).toBe(true);
  await expect(
    getDataClient().rpc('create_thread', { p_type: 'chart', p_name: 'Care Team' }).throwOnError(),
  ).rejects.toMatchObject(REFUSED);
});

test('with an event its chats are put away', async () => {
  await signIn('sofia@sentrova.test');
  const { data: event } = await backend
    .serviceClient()
    .from('events')
    .insert({ bubble_id: 'called off', event_name: 'Called off' })
    .select('id')
    .single()
    .throwOnError();
  const id = randomUuid();
  await createEventChat({ id, name: 'Carts', eventId: event.id as string, chatMode: 'custom_ops' });
  await getDataClient().from('events').delete().eq('id', event.id).throwOnError();
  expect((await listThreads(ids.sofia!)).some((thread) => thread.id === id)).toBe(false);
  expect((await fetchArchivedThreads(ids.sofia!, 6)).some((thread) => thread.id === id)).toBe(true);
});
