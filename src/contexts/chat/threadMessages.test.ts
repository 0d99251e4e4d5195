/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { getCachedMessages } from '@/api/chat/store/messages';
import { signIn } from '@/testing/backend';
import { hushConsole } from '@/testing/hushConsole';

import { createThreadMessages, type Surroundings } from './threadMessages';

jest.mock('@/services/device/database', () => {
  const device = jest.requireActual('@/services/device/database');
  // Later than the server answers, as in a browser that first has to fetch the engine.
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
