import { useState } from 'react';

import { Disc } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Touchable } from '@/components/basics/Touchable';

interface ActionsHandleProps {
  visible: boolean;
  side: 'left' | 'right';
  onPress: () => void;
}

/** The button that opens a message's actions, for a mouse, a keyboard and screen readers. */
export function ActionsHandle({ visible, side, onPress }: ActionsHandleProps) {
  const [hasFocus, setFocus] = useState(false);
  const isShown = visible || hasFocus;
  return (
    <Touchable
      accessibilityLabel="Message actions"
      onPress={onPress}
      onFocus={() => setFocus(true)}
      onBlur={() => setFocus(false)}
      style={{
        position: 'absolute',
        top: 0,
        [side]: 8,
        alignItems: 'center',
        opacity: isShown ? 1 : 0,
        // While the button is invisible, it takes no taps.
        pointerEvents: isShown ? 'auto' : 'none',
      }}
    >
      <Disc size={32} background="card" border>
        <Icon name="ellipsis-horizontal" />
      </Disc>
    </Touchable>
  );
}
