import { actionRowsFor } from './actions/actionRows';
import { messageOf } from './testMessage';
import type { MessageActionsProps } from './types';

const onReply = () => {};
const onPin = () => {};
const edited = { editHistory: [{ previousText: 'Gate 3', editedAt: '2026-07-04T22:05:00Z' }] };

test.each([
  [
    'an own one',
    { senderId: 'me' },
    {},
    'Reply, Copy Text, Save for Later, Forward, Edit Message, Delete Message',
  ],
  [
    "another's edited one, by who looks after the channel",
    edited,
    { canPin: true, onPin },
    'Reply, Copy Text, Save for Later, Forward, Pin Message, View Edit History',
  ],
  [
    'a saved and pinned one',
    { savedByUserIds: ['me'] },
    { canPin: true, isPinned: true, onPin },
    'Reply, Copy Text, Remove Bookmark, Forward, Unpin Message',
  ],
  ['one in a direct message', {}, { canPin: true }, 'Reply, Copy Text, Save for Later, Forward'],
])('%s offers what its reader may do', (_, message, rights, expected) => {
  const actions: Partial<MessageActionsProps> = { currentUserId: 'me', onReply, ...rights };
  const labels = actionRowsFor(messageOf(message), actions as MessageActionsProps).map(({ label }) => label);
  expect(labels.join(', ')).toBe(expected);
});
