/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import {
  deleteMessage,
  fetchMessageById,
  findMessage,
  listMessages,
  listReplies,
  sendMessage,
  subscribeToMessages,
  updateMessage,
} from './messages';
import { toggleReaction } from './reactions';
import { markMessagesRead } from './threads';
import type { ChatMessage } from './types';

/**
 * Maya and Owen are in this thread and Grace is not, which the access test relies on.
 */
const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';
/**
 * Must hold at least 50 messages, since the paging test expects a full first page.
 */
const FIELD_OPS = '7d000000-0000-4000-8000-000000000003';

/**
 * Each call gets a new id unless `options` brings one, which wins because it is spread last.
 * Passing the same id twice plays a resend.
 */
const say = (
  senderId: string,
  text: string,
  options: { id?: string; replyToId?: string } = {},
  thread = OWEN_AND_MAYA,
) => sendMessage(senderId, thread, text, { id: randomUuid(), ...options });

/**
 * Uses the backend's service client, not the one that the app code gets from `getDataClient`. The
 * message id sits inside the JSON column `data`, and `->>` reads it as text.
 */
async function noticesAbout(messageId: string): Promise<number> {
  const { data } = await backend
    .serviceClient()
    .from('app_notifications')
    .select('id')
    .eq('data->>messageId', messageId);
  return data!.length;
}

/**
 * Checks at once, then again 20 ms after each failed check. It has no limit of its own, so a
 * condition that never holds runs into Jest's timeout.
 */
async function until(holds: () => Promise<boolean>): Promise<void> {
  while (!(await holds())) await new Promise((resolve) => setTimeout(resolve, 20));
}

beforeEach(() => {
  jest.spyOn(console, 'log').mockImplementation();
});

test('a message that is sent twice is there once, and the others hear of it once', async () => {
  const maya = await signIn('maya@sentrova.test');
  const id = randomUuid();
  const first = await say(maya, 'Twice?', { id });
  // `sendMessage` doesn't wait for its push notification, so the notice may come after it returns.
  // Waiting here makes sure that the second send meets an existing notice.
  await until(async () => (await noticesAbout(id)) > 0);
  expect(await say(maya, 'Twice?', { id })).toEqual(first);
  expect(first).toMatchObject({ id, senderName: 'Maya Torres', text: 'Twice?', threadId: OWEN_AND_MAYA });
  expect((await listMessages(OWEN_AND_MAYA)).filter((message) => message.text === 'Twice?')).toHaveLength(1);
  // A second notice could come late too. Without this pause, a count of 1 might only mean that it
  // hadn't arrived yet.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(await noticesAbout(id)).toBe(1);
});

test('who is not in a thread neither reads nor touches it', async () => {
  const maya = await signIn('maya@sentrova.test');
  const { id } = await say(maya, 'Between us');
  // PostgreSQL's code for insufficient privilege, which a row-level security policy also raises
  // when it refuses an insert.
  const refused = { code: '42501' };

  const grace = await signIn('grace@sentrova.test');
  // Reading is not refused with an error: rows that the user may not see are left out, which gives
  // an empty list or null.
  expect(await listMessages(OWEN_AND_MAYA)).toEqual([]);
  expect(await fetchMessageById(id)).toBeNull();
  await expect(say(grace, 'Hello?')).rejects.toMatchObject(refused);
  // With `currentUserIds` empty, `toggleReaction` takes the adding path for whoever calls it.
  const reaction = {
    messageId: id,
    emoji: '👀',
    currentUserIds: [],
    messageAuthorId: maya,
    reactorName: 'Grace',
  };
  await expect(toggleReaction(grace, reaction)).rejects.toMatchObject(refused);
  // These tables are asked directly, because hiding a message doesn't by itself hide the rows that
  // refer to it.
  for (const table of ['message_reads', 'message_reactions', 'message_edits', 'attachments'] as const) {
    const { data } = await getDataClient().from(table).select('message_id').eq('message_id', id);
    expect(data).toEqual([]);
  }

  // Owen is in the thread, but may neither change Maya's message nor write in her name.
  const owen = await signIn('owen@sentrova.test');
  // An update that reaches no row is no error by itself; `.single()` in `changeMessage` makes it
  // one. So only a failure is expected here, not code 42501.
  await expect(updateMessage(id, 'Changed')).rejects.toThrow();
  await expect(deleteMessage(id)).rejects.toThrow();
  await expect(say(maya, 'I am Maya')).rejects.toMatchObject(refused);
  await expect(toggleReaction(maya, reaction)).rejects.toMatchObject(refused);
  expect(await toggleReaction(owen, reaction)).toBe('added');
  await markMessagesRead(owen, [id]);
  // Marking a message as read again must leave one entry, as the exact `[owen]` below checks.
  await markMessagesRead(owen, [id]);
  await signIn('maya@sentrova.test');
  expect(await fetchMessageById(id)).toMatchObject({ text: 'Between us', readByUserIds: [owen] });
});

test('answers, reactions, edits and a deletion show with the message', async () => {
  const maya = await signIn('maya@sentrova.test');
  const { id } = await say(maya, 'Meet at gate 3');
  const reaction = { messageId: id, emoji: '👍', messageAuthorId: maya, reactorName: 'x' };
  const owen = await signIn('owen@sentrova.test');
  const answer = await say(owen, 'On my way', { replyToId: id });
  expect(answer.replyTo).toEqual({ id, text: 'Meet at gate 3', senderName: 'Maya Torres' });
  await toggleReaction(owen, { ...reaction, currentUserIds: [] });
  // The list still lacks Owen, so this adds again instead of removing. The duplicate is ignored,
  // and he is expected only once below.
  await toggleReaction(owen, { ...reaction, currentUserIds: [] });

  await signIn('maya@sentrova.test');
  await toggleReaction(maya, { ...reaction, currentUserIds: [owen] });
  await updateMessage(id, 'Meet at gate 4');
  await updateMessage(id, 'Meet at gate 5');
  const shown = async () => (await listMessages(OWEN_AND_MAYA)).find((message) => message.id === id)!;
  // Each edit stores the text it replaced: going from gate 3 to 4 to 5 leaves 3 and 4 in the
  // history, in that order.
  expect(await shown()).toMatchObject({
    text: 'Meet at gate 5',
    isEdited: true,
    replyCount: 1,
    reactions: [{ emoji: '👍', userIds: [owen, maya] }],
    editHistory: [{ previousText: 'Meet at gate 3' }, { previousText: 'Meet at gate 4' }],
  });
  expect(await toggleReaction(maya, { ...reaction, currentUserIds: [owen, maya] })).toBe('removed');
  expect((await shown()).reactions).toEqual([{ emoji: '👍', userIds: [owen] }]);

  await deleteMessage(id);
  // Deleting again must succeed, whereas editing a deleted message must fail.
  await deleteMessage(id);
  await expect(updateMessage(id, 'Still here')).rejects.toThrow('This message was deleted');
  expect(await shown()).toMatchObject({ text: 'Message deleted', isDeleted: true, editHistory: [] });
  // A deleted message is null here, but `findMessage` still gives it with the placeholder text,
  // and its answers quote that placeholder.
  expect(await fetchMessageById(id)).toBeNull();
  expect(await findMessage(id)).toMatchObject({ text: 'Message deleted', senderName: 'Maya Torres' });
  expect((await listReplies(id)).map(({ replyTo }) => replyTo!.text)).toEqual(['Message deleted']);
});

test('a new message is told to who follows its thread', async () => {
  await signIn('maya@sentrova.test');
  const heard: ChatMessage[] = [];
  const stop = subscribeToMessages(OWEN_AND_MAYA, (message) => heard.push(message));
  // Owen writes through a client of his own, so the app's client stays signed in as Maya, who is
  // listening.
  const owen = await backend.signedIn('owen@sentrova.test');
  const sender_id = (await owen.auth.getUser()).data.user!.id;
  // An insert made before the subscription is up goes unheard, so each round inserts again.
  // Several messages may result, and only the first one heard is checked.
  await until(async () => {
    await owen.from('messages').insert({ thread_id: OWEN_AND_MAYA, sender_id, text: 'Are you there?' });
    return heard.length > 0;
  });
  stop();
  expect(heard[0]).toMatchObject({ text: 'Are you there?', senderName: 'Owen Reid' });
});

test('a long conversation comes page by page, without gaps', async () => {
  await signIn('maya@sentrova.test');
  const read: ChatMessage[] = [];
  let page = await listMessages(FIELD_OPS);
  expect(page).toHaveLength(50);
  // The time of the oldest message read so far is where the next page starts. That bound is
  // exclusive, so the message itself doesn't come again, and an empty page ends the loop.
  while (page.length > 0) {
    read.push(...page);
    page = await listMessages(FIELD_OPS, read.at(-1)!.createdDate);
  }
  const { count } = await getDataClient()
    .from('messages')
    .select('*', { count: 'exact', head: true })
    .eq('thread_id', FIELD_OPS);
  // Comparing distinct ids with the server's exact count shows whether a message was skipped
  // between two pages.
  expect(new Set(read.map(({ id }) => id)).size).toBe(count);
  const times = read.map(({ createdDate }) => Date.parse(createdDate));
  expect(times).toEqual([...times].sort((one, other) => other - one));
});
