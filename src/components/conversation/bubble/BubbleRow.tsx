import type { ReactNode } from 'react';
import { Pressable, View, type PressableStateCallbackType } from 'react-native';

import { Icon } from '@/components/basics/Icon';
import { useColor } from '@/components/basics/useColor';

import { ActionsHandle } from './ActionsHandle';
import { holdByKeys } from './holding';

const LONG_PRESS_MS = 300;

interface BubbleRowProps {
  isSaved: boolean;
  /** The side on which a mark or a button covers the least of the message. */
  freeSide: 'left' | 'right';
  onHold?: () => void;
  children: ReactNode;
}

/** The row of a message. A long press also works beside the message. */
export function BubbleRow({ isSaved, freeSide, onHold, children }: BubbleRowProps) {
  const pressed = useColor('hover');
  return (
    <Pressable
      // The row itself can't be focused by keyboard, only the buttons and links in it.
      tabIndex={-1}
      delayLongPress={LONG_PRESS_MS}
      onLongPress={onHold}
      {...(onHold && holdByKeys('Message actions', onHold))}
      style={(state) => [
        { cursor: 'auto', userSelect: 'none' },
        state.pressed && { backgroundColor: pressed },
      ]}
    >
      {({ hovered = false }: PressableStateCallbackType & { hovered?: boolean }) => (
        <>
          {children}
          {isSaved && <SavedMark side={freeSide} />}
          {onHold && <ActionsHandle visible={hovered} side={freeSide} onPress={onHold} />}
        </>
      )}
    </Pressable>
  );
}

function SavedMark({ side }: { side: BubbleRowProps['freeSide'] }) {
  return (
    <View role="img" aria-label="Saved" style={{ position: 'absolute', top: 4, [side]: 8 }}>
      <Icon name="bookmark" size={14} color="primary" />
    </View>
  );
}
