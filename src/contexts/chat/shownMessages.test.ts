import { PAGE } from '@/api/chat/messages';
import type { ChatMessage } from '@/api/chat/types';

import { putMessage, takeListed, withReaction } from './shownMessages';

const message = (minute: number, more: Partial<ChatMessage> = {}) =>
  ({
    id: `m${minute}`,
    createdDate: new Date(Date.UTC(2026, 0, 1, 0, minute)).toISOString(),
    reactions: [],
    replyTo: null,
    ...more,
  }) as unknown as ChatMessage;
const messages = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => message(from + index));
const minutesOf = (shown: ChatMessage[]) =>
  shown.map(({ id }) => Number(id.slice(1))).sort((one, other) => one - other);
const range = (from: number, to: number) => minutesOf(messages(from, to));

test('older messages stay as long as nothing is missing between them and the newest', () => {
  const joined = takeListed(messages(1, 100), messages(61, 60 + PAGE));
  expect(joined.hasGap).toBe(false);
  expect(minutesOf(joined.messages)).toEqual(range(1, 60 + PAGE));

  const waiting = message(5, { localDeliveryStatus: 'queued' });
  // One message has come in live while the list was being loaded.
  const shown = [...messages(1, 4), waiting, message(200 + PAGE)];
  const apart = takeListed(shown, messages(201, 200 + PAGE));
  expect(apart.hasGap).toBe(true);
  expect(minutesOf(apart.messages)).toEqual([5, ...range(201, 200 + PAGE)]);
});

test('a short list is all there is', () => {
  expect(minutesOf(takeListed(messages(1, 9), messages(5, 9)).messages)).toEqual(range(5, 9));
  expect(takeListed(messages(1, 9), []).messages).toEqual([]);
});

test('a message that was changed shows so where it is quoted', () => {
  const quoting = message(2, { replyTo: { id: 'm1', text: 'Gate 4', senderName: 'Owen' } });
  const [, answer] = putMessage([message(1), quoting], message(1, { text: 'Gate 5' }));
  expect(answer!.replyTo).toEqual({ id: 'm1', text: 'Gate 5', senderName: 'Owen' });
});

test('a reaction goes with its last user', () => {
  const once = withReaction(message(1), '👍', 'maya', true);
  const twice = withReaction(once, '👍', 'owen', true);
  expect(twice.reactions).toEqual([{ emoji: '👍', userIds: ['maya', 'owen'] }]);
  expect(withReaction(twice, '👍', 'owen', true)).toBe(twice);
  expect(withReaction(once, '👍', 'maya', false).reactions).toEqual([]);
});
