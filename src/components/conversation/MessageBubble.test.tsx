import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { fetchChatUserNames } from '@/api/chat/chatUsers';
import type { ChatMessage } from '@/api/chat/types';
import { showAlert } from '@/services/alert';
import { renderInApp } from '@/testing/render';

import { formatFileSize } from './bubble/files';
import { MessageBubble } from './MessageBubble';
import { messageOf } from './testMessage';

jest.mock('@/services/alert');
jest.mock('@/api/chat/chatUsers');

const ME = 'me';
const draw = (parts: Partial<ChatMessage>, props: object = {}) => {
  const message = messageOf(parts);
  const isOwn = message.senderId === ME;
  return renderInApp(<MessageBubble message={message} isOwnMessage={isOwn} currentUserId={ME} {...props} />);
};

test.each([
  ['queued', 'Queued (offline)'],
  ['sending', 'Sending...'],
  ['failed', 'Failed to send'],
] as const)('only the sender learns that a message is %s', async (localDeliveryStatus, label) => {
  const own = await draw({ senderId: ME, text: 'Hi', localDeliveryStatus });
  expect(screen.getByText(label)).toBeVisible();
  own.unmount();
  await draw({ text: 'Hi', localDeliveryStatus });
  expect(screen.queryByText(label)).toBeNull();
});

test('the sender sees how many others have read it', async () => {
  await draw({ senderId: ME, text: 'Hi', readByUserIds: [ME, 'owen', 'grace'] });
  expect(screen.getByText('Read by 2')).toBeVisible();
});

test('a direct message without a text still tells its time, and in it the state of delivery', async () => {
  const createdDate = new Date(2026, 6, 4, 9, 5).toISOString();
  await draw({ createdDate }, { threadType: 'dm' });
  expect(screen.getByText('09:05')).toBeVisible();
});

test('what a message mentions stands out', async () => {
  await draw({ text: 'Ask @_a1 or @ Owen, mail ops@site.org' });
  expect(screen.getByText('@_a1')).toBeVisible();
  expect(screen.getByText('@site')).toBeVisible();
  expect(screen.queryByText(/^@ ?(Owen)?$/)).toBeNull();
});

test('a screen reader can do what a long press does', async () => {
  const onLongPress = jest.fn();
  await draw({ text: 'Hi' }, { onLongPress });
  fireEvent(screen.getByText('Hi'), 'accessibilityAction', { nativeEvent: { actionName: 'longpress' } });
  expect(onLongPress).toHaveBeenCalledWith(expect.objectContaining({ text: 'Hi' }));
});

test('a reaction names who has reacted, as far as that is known', async () => {
  jest.mocked(fetchChatUserNames).mockRejectedValue(new Error('Network request failed'));
  const participants = [{ userId: 'owen', name: 'Owen Reid' }];
  await draw({ reactions: [{ emoji: '👍', userIds: ['owen', 'gone', ME] }] }, { participants });
  fireEvent(screen.getByRole('button', { name: /^👍 3/ }), 'longPress');
  await waitFor(() => expect(showAlert).toHaveBeenCalledWith('👍  Reacted by', 'Owen Reid\nUnknown\nYou'));
});

test('it is drawn anew only when something of it has changed', async () => {
  const message = messageOf({ text: 'Hi' });
  const read = jest.fn(() => []);
  Object.defineProperty(message, 'savedByUserIds', { get: read });
  const bubble = (shown: ChatMessage, name: string) => (
    <MessageBubble
      message={shown}
      isOwnMessage={false}
      currentUserId={ME}
      participants={[{ userId: 'owen', name }]}
    />
  );
  const { rerender } = await renderInApp(bubble(message, 'Owen'));
  read.mockClear();
  rerender(bubble(message, 'Owen Reid'));
  expect(read).not.toHaveBeenCalled();
  rerender(bubble(messageOf({ text: 'Hello' }), 'Owen Reid'));
  expect(screen.getByText('Hello')).toBeVisible();
});

test.each([
  [null, ''],
  [0, ''],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [1_048_576, '1.0 MB'],
])('%s bytes are shown as "%s"', (bytes, shown) => expect(formatFileSize(bytes)).toBe(shown));
