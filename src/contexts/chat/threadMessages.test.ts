/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { deletions } from '@/api/chat/store/deletions';
import { getCachedMessages } from '@/api/chat/store/messages';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { hushConsole } from '@/testing/hushConsole';

import { createThreadMessages, type Surroundings } from './threadMessages';

jest.mock('@/services/device/database', () => {
  const device = jest.requireActual('@/services/device/database');
  // The phone's database opens later than the server answers, as in a browser that first has to load the engine.
  const openDatabase = async (...named: unknown[]) => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return device.openDatabase(...named);
  };
  return { ...device, openDatabase };
});

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';

async function open(userId: string) {
  const conversation = createThreadMessages(OWEN_AND_MAYA, userId);
  const chat = { threads: [], addRealtimeListener: () => () => {}, markThreadRead() {} };
  conversation.meet({ chat } as unknown as Surroundings);
  await conversation.load();
  return conversation;
}

beforeEach(hushConsole);

test('who is not signed in to the chat is not told that nobody has written', async () => {
  expect((await open('')).current()).toMatchObject({ isOffline: true, isLoading: false, older: 'unknown' });
});

test('what was read, edited or deleted here is so without a network too', async () => {
  const maya = await signIn('maya@sentrova.test');
  const conversation = await open(maya);
  const own = () => conversation.current().messages.find(({ senderId }) => senderId === maya)!;
  const { id, text } = own();
  const isKeptAs = (expected: string) =>
    waitFor(async () => {
      const kept = await getCachedMessages(OWEN_AND_MAYA);
      expect(kept.find((message) => message.id === id)?.text).toBe(expected);
    });
  await isKeptAs(text);
  await conversation.edit(own(), 'Gate 5');
  await isKeptAs('Gate 5');
  await conversation.remove(own());
  await isKeptAs('Message deleted');
});

test('what its writer corrects or deletes stays so when a list from before that comes late', async () => {
  const maya = await signIn('maya@sentrova.test');
  const message = { thread_id: OWEN_AND_MAYA, sender_id: maya, text: 'Give 5 mg' };
  const { id } = (await getDataClient().from('messages').insert(message).select('id').single().throwOnError())
    .data;
  const conversation = await open(maya);
  const find = () => conversation.current().messages.find((one) => one.id === id)!;
  const texts: string[] = [];
  const stop = conversation.subscribe(() => texts.push(find().text));
  let loading = conversation.load();
  await conversation.edit(find(), 'Give 0.5 mg');
  await loading;
  loading = conversation.load();
  await conversation.remove(find());
  await loading;
  stop();
  const shown = texts.filter((text, index) => text !== texts[index - 1]);
  expect(shown).toEqual(['Give 0.5 mg', 'Message deleted']);
});

test('a message that had arrived unheard, and was deleted without a network, shows no more and is deleted later', async () => {
  const maya = await signIn('maya@sentrova.test');
  const leave = deletions.follow(maya);
  const conversation = await open(maya);
  const texts = () => conversation.current().messages.map(({ text }) => text);
  const find = () => conversation.current().messages.find(({ text }) => text === 'Wrong chat');
  const send = global.fetch;
  const line = jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    const isWrite = String(input).includes('/rest/v1/messages') && init?.method !== 'GET';
    const answer = isWrite && init?.method === 'PATCH' ? null : await send(input, init);
    if (isWrite || !answer) throw new TypeError('Network request failed');
    return answer;
  });
  conversation.send({ text: 'Wrong chat' });
  const { id } = find()!;
  const isDeleted = async () =>
    (await getDataClient().from('messages').select('is_deleted').eq('id', id).single()).data?.is_deleted;
  await waitFor(async () => expect(await isDeleted()).toBe(false), { timeout: 10_000 });
  await conversation.remove(find()!);
  await conversation.load();
  expect(texts()).not.toContain('Wrong chat');

  leave();
  expect(await isDeleted()).toBe(false);
  line.mockRestore();
  const leaveAgain = deletions.follow(maya);
  await waitFor(async () => expect(await isDeleted()).toBe(true));
  leaveAgain();
});

test('what has arrived of a message without text stays when its writer gives up the rest', async () => {
  const maya = await signIn('maya@sentrova.test');
  const client = getDataClient();
  const message = { thread_id: OWEN_AND_MAYA, sender_id: maya, text: '' };
  const { id } = (await client.from('messages').insert(message).select('id').single().throwOnError()).data;
  const file = { message_id: id, file_name: 'wound.jpg', mime_type: 'image/jpeg' };
  const url = `${backend.url}/storage/v1/object/public/chat-attachments/${id}/wound.jpg`;
  await client
    .from('attachments')
    .insert({ ...file, url })
    .throwOnError();
  const conversation = await open(maya);
  const shown = conversation.current().messages.find((one) => one.id === id)!;
  await conversation.discard({ ...shown, localDeliveryStatus: 'failed' });
  const stored = await client.from('messages').select('is_deleted').eq('id', id).single().throwOnError();
  expect(stored.data.is_deleted).toBe(false);
});

test.each([
  ['while its photo waits goes with it, and not without', 'sending' as const],
  ['after all of it had arrived is deleted later', 'synced' as const],
])('a message that is deleted without a network %s', async (_case, localDeliveryStatus) => {
  const maya = await signIn('maya@sentrova.test');
  const leave = deletions.follow(maya);
  const client = getDataClient();
  const message = { thread_id: OWEN_AND_MAYA, sender_id: maya, text: 'The wound' };
  const { id } = (await client.from('messages').insert(message).select('id').single().throwOnError()).data;
  const conversation = await open(maya);
  const find = () => conversation.current().messages.find((one) => one.id === id)!;
  const send = global.fetch;
  const line = jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    if (init?.method === 'PATCH') throw new TypeError('Network request failed');
    return send(input, init);
  });
  await conversation.remove({ ...find(), localDeliveryStatus });
  expect(find().isDeleted).toBe(true);

  line.mockRestore();
  deletions.sendAll();
  await waitFor(async () => {
    const stored = await client.from('messages').select('is_deleted').eq('id', id).single().throwOnError();
    expect(stored.data.is_deleted).toBe(true);
  });
  leave();
});

test('a message that its reader has saved stays so when the conversation loads again', async () => {
  const maya = await signIn('maya@sentrova.test');
  const conversation = await open(maya);
  const { messages } = conversation.current();
  conversation.toggleSaved(messages[0]!);
  await conversation.load();
  expect(conversation.current().messages[0]).toMatchObject({ id: messages[0]!.id, savedByUserIds: [maya] });
});

test('a reaction that its reader saw come in is no news once they leave', async () => {
  const maya = await signIn('maya@sentrova.test');
  const message = { thread_id: OWEN_AND_MAYA, sender_id: maya, text: 'We won' };
  const client = getDataClient();
  const { id } = (await client.from('messages').insert(message).select('id').single().throwOnError()).data;
  const conversation = createThreadMessages(OWEN_AND_MAYA, maya);
  const addRealtimeListener = jest.fn(() => () => {});
  const chat = { threads: [], addRealtimeListener, markThreadRead() {} };
  conversation.meet({ chat } as unknown as Surroundings);
  const leave = conversation.show();
  await conversation.load();

  const owen = await backend.signedIn('owen@sentrova.test');
  const user_id = (await owen.auth.getUser()).data.user!.id;
  await owen.from('message_reactions').insert({ message_id: id, user_id, emoji: '🎉' }).throwOnError();
  const [, , hearChanged] = addRealtimeListener.mock.calls[0] as unknown as ((message: object) => unknown)[];
  await hearChanged!({ id });
  await owen.functions.invoke('send_reaction_notification', { body: { messageId: id, emoji: '🎉' } });
  const countUnread = async () => {
    const notices = client.from('app_notifications').select('id').eq('data->>messageId', id);
    return (await notices.eq('read', false).throwOnError()).data.length;
  };
  expect(await countUnread()).toBe(1);
  leave();
  await waitFor(async () => expect(await countUnread()).toBe(0));
});
