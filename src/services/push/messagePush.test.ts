/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import { getDataClient } from '../supabaseData';

import { triggerMessagePushNotification, triggerReactionPushNotification } from './messagePush';

const THREAD = '7d000000-0000-4000-8000-000000000001';

test('asks for pushes, and only logs when there are none', async () => {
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
  await triggerMessagePushNotification(message);
  expect(log).toHaveBeenLastCalledWith('[Push] Notifications sent:', 0);

  const reaction = { ...thread, messageAuthorId: owen, reactorId: owen, reactorName: 'Owen', emoji: '👍' };
  await triggerReactionPushNotification({ ...reaction, threadId: null });
  expect(error).toHaveBeenLastCalledWith(
    '[Push] Reaction notification trigger failed:',
    '{"error":"There is no such reaction of yours"}',
  );
  await backend.fault({ kind: 'fail', path: 'send_push' });
  await triggerMessagePushNotification(message);
  expect(error).toHaveBeenCalledTimes(2);
});
