/** @jest-environment ./src/testing/withBackend.ts */
import { getCachedMessages } from '../../api/chat/store/messages';
import { signIn } from '../../testing/backend';

import { createThreadMessages, type Surroundings } from './threadMessages';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';

async function open(userId: string) {
  const conversation = createThreadMessages(OWEN_AND_MAYA, userId);
  const chat = { threads: [], addRealtimeListener: () => () => {}, markThreadRead() {} };
  conversation.meet({ chat } as unknown as Surroundings);
  await conversation.load();
  return conversation;
}

beforeEach(() => {
  for (const level of ['log', 'warn'] as const) jest.spyOn(console, level).mockImplementation();
});

test('who is not signed in to the chat is not told that nobody has written', async () => {
  expect((await open('')).current()).toMatchObject({ isOffline: true, isLoading: false, older: 'unknown' });
});

test('what was edited or deleted here is so without a network too', async () => {
  const maya = await signIn('maya@sentrova.test');
  const conversation = await open(maya);
  const own = () => conversation.current().messages.find(({ senderId }) => senderId === maya)!;
  const { id } = own();
  const kept = async () => (await getCachedMessages(OWEN_AND_MAYA)).find((message) => message.id === id);
  await conversation.edit(own(), 'Gate 5');
  expect(await kept()).toMatchObject({ text: 'Gate 5' });
  await conversation.remove(own());
  expect(await kept()).toMatchObject({ text: 'Message deleted' });
});
