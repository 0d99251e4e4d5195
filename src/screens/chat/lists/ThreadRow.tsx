import { memo } from 'react';
import { View } from 'react-native';

import type { ChatThread } from '@/api/chat/types';
import { Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { TextButton } from '@/components/basics/TextButton';
import type { ColorValue } from '@/components/basics/useColor';
import { SwipeableRow } from '@/components/chat/SwipeableRow';
import { LIGHT_THEME_COLORS } from '@/theme/tokens';

import { ThreadListItem } from './ThreadListItem';
import { titleOf } from './threadTexts';
import type { ThreadActions } from './useThreadActions';

/** The light theme's red in both themes, as the dark theme's is too light for white words. */
const DESTRUCTIVE = LIGHT_THEME_COLORS.destructive as ColorValue;

type ThreadRowProps = Pick<ThreadActions, 'open' | 'archive' | 'unarchive' | 'showOptions'> & {
  thread: ChatThread;
  canArchive: boolean;
};

/** A conversation with a button for what the user can do with it. If they may archive it, a swipe does that. */
export const ThreadRow = memo(function ThreadRow({
  thread,
  canArchive,
  open,
  archive,
  showOptions,
}: Omit<ThreadRowProps, 'unarchive'>) {
  return (
    <SwipeableRow
      tapToConfirm
      backgroundColor="surface"
      rightAction={
        canArchive
          ? { icon: 'archive', label: 'Archive', color: DESTRUCTIVE, onTrigger: () => archive(thread) }
          : undefined
      }
    >
      <Row>
        <View style={{ flex: 1 }}>
          <ThreadListItem item={thread} onPress={open} onLongPress={showOptions} />
        </View>
        <IconButton
          icon="ellipsis-vertical"
          label={`Options for ${titleOf(thread)}`}
          color="textQuiet"
          onPress={() => showOptions(thread)}
        />
      </Row>
    </SwipeableRow>
  );
});

/** An archived conversation, with the way to bring it back. */
export const ArchivedRow = memo(function ArchivedRow({
  thread,
  open,
  unarchive,
}: Pick<ThreadRowProps, 'thread' | 'open' | 'unarchive'>) {
  const bringBack = () => unarchive(thread);
  return (
    <SwipeableRow
      tapToConfirm
      backgroundColor="surface"
      rightAction={{ icon: 'archive', label: 'Unarchive', color: 'primary', onTrigger: bringBack }}
    >
      <Row>
        <View style={{ flex: 1, opacity: 0.7 }}>
          <ThreadListItem item={thread} onPress={open} />
        </View>
        <TextButton
          label="Unarchive"
          accessibilityLabel={`Unarchive ${titleOf(thread)}`}
          size="label"
          style={{ paddingRight: 12 }}
          onPress={bringBack}
        />
      </Row>
    </SwipeableRow>
  );
});
