/*
 * Lays out the pinned conversations as tiles that wrap into rows. A tap opens a thread, and a long
 * press asks in an alert before `onUnpin` is called. Nothing is kept here, so a tile goes away
 * only when the caller passes a list without its thread.
 */
import type { ChatThread } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { showAlert } from '@/services/alert';

import { ThreadAvatar } from './ThreadAvatar';
import { spokenOf } from './threadTexts';
import { useTextScale } from './useTextScale';

interface PinnedChatsGridProps {
  pinnedThreads: ChatThread[];
  onPress: (thread: ChatThread) => void;
  onUnpin: (thread: ChatThread) => void;
}

/** The conversations that are always at hand. */
export function PinnedChatsGrid({ pinnedThreads, ...operations }: PinnedChatsGridProps) {
  // Sorts a copy, because `sort` works in place and the array belongs to the caller. A thread
  // without a `pinOrder` counts as 0, and equal ones keep the order they came in.
  const inOrder = [...pinnedThreads].sort((one, other) => (one.pinOrder ?? 0) - (other.pinOrder ?? 0));
  return (
    <Row wrap align="start" style={{ rowGap: 12 }}>
      {inOrder.map((thread) => (
        <PinnedTile key={thread.id} thread={thread} {...operations} />
      ))}
    </Row>
  );
}

function PinnedTile({
  thread,
  onPress,
  onUnpin,
}: Omit<PinnedChatsGridProps, 'pinnedThreads'> & { thread: ChatThread }) {
  const { name, unreadCount } = thread;
  // Four tiles fill a row, or three when the text scale is above 1.3, which leaves larger names
  // more room.
  const width = useTextScale() > 1.3 ? '33%' : '25%';
  const offerUnpin = () =>
    showAlert(name, undefined, [
      { text: 'Unpin', style: 'destructive', onPress: () => onUnpin(thread) },
      { text: 'Cancel', style: 'cancel' },
    ]);
  return (
    <Touchable
      accessibilityLabel={spokenOf(thread)}
      onPress={() => onPress(thread)}
      onLongPress={offerUnpin}
      style={{ width, alignItems: 'center', gap: 6, paddingHorizontal: 2 }}
    >
      <Column>
        <ThreadAvatar thread={thread} size={60} isRound showsOnline />
        <Column style={{ position: 'absolute', top: -4, right: -8 }}>
          <CountBadge count={unreadCount} />
        </Column>
      </Column>
      <Text size="note" align="center" numberOfLines={1} style={{ maxWidth: '100%' }}>
        {name.split(' ')[0]}
      </Text>
    </Touchable>
  );
}
