/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { backend, signIn } from '@/testing/backend';

import { getDataClient } from '../supabaseData';
import { unsentStorage } from '../unsent/unsentStorage';

import {
  announceLeft,
  triggerMessagePushNotification,
  triggerReactionPushNotification,
  untoldWhile,
} from './messagePush';

const THREAD = '7d000000-0000-4000-8000-000000000001';

test('asks for pushes, also once the network is back, and only logs when there are none', async () => {
  const log = jest.spyOn(console, 'log').mockImplementation();
  const error = jest.spyOn(console, 'error').mockImplementation();
  const owen = await signIn('owen@sentrova.test');
  const { data: stored } = await getDataClient()
    .from('messages')
    .insert({ thread_id: THREAD, sender_id: owen, text: 'Hi' })
    .select('id')
    .single()
    .throwOnError();
  const thread = { threadId: THREAD, messageId: stored.id };
  const message = { ...thread, senderId: owen, senderName: 'Owen', messageText: 'Hi' };
  await backend.fault({ kind: 'fail', path: 'send_push', status: 502, body: {} });
  await triggerMessagePushNotification(message);
  expect(log).toHaveBeenLastCalledWith('[Push] Notifications sent:', 0);

  const reaction = { ...thread, messageAuthorId: owen, reactorId: owen, reactorName: 'Owen', emoji: '👍' };
  await triggerReactionPushNotification({ ...reaction, threadId: null });
  expect(error).toHaveBeenLastCalledWith(
    '[Push] Reaction notification trigger failed:',
    '{"error":"There is no such reaction of yours"}',
  );
  await backend.fault({ kind: 'refuse', path: 'send_push' });
  await triggerMessagePushNotification(message);
  expect(error).toHaveBeenCalledTimes(2);

  // The app ended before the server was asked.
  const left = unsentStorage<object>(owen, 'announcement');
  expect(await left.readAll()).toEqual([]);
  left.keep(stored.id, { ...message, begunAt: Date.now() });
  left.keep('old', { ...message, messageId: 'old', begunAt: 0 });
  await waitFor(async () => expect(await left.readAll()).toHaveLength(2));
  log.mockClear();
  await announceLeft(owen);
  await waitFor(() => expect(log).toHaveBeenCalledTimes(1));
  expect(log).toHaveBeenCalledWith('[Push] Notifications sent:', 0);
  await waitFor(async () => expect(await left.readAll()).toEqual([]));

  // The message arrives while its writer is deleting it.
  void untoldWhile(stored.id, async () => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    await getDataClient().from('messages').update({ is_deleted: true }).eq('id', stored.id).throwOnError();
  });
  await triggerMessagePushNotification(message);
  expect(error).toHaveBeenLastCalledWith(
    '[Push] Notification trigger failed:',
    '{"error":"Only the writer announces a message"}',
  );
});
