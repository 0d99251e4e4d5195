import { useEffect, useEffectEvent } from 'react';
import { View } from 'react-native';

import { Column, type BoxProps } from '@/components/basics/Box';
import { LoadingState } from '@/components/states/LoadingState';
import { Awaiting, useSettled } from '@/contexts/data/settling';

interface SettledProps extends Pick<BoxProps, 'maxWidth' | 'children'> {
  /** Set while cards further up the page don't show yet. */
  isHeldBack?: boolean;
  onShown?: () => void;
}

/** Cards that come one after the other show together, once each knows what it has to say: nothing moves under a finger. */
export function Settled({ isHeldBack = false, onShown, maxWidth, children }: SettledProps) {
  const [isSettled, begin] = useSettled();
  const isShown = isSettled && !isHeldBack;
  const tell = useEffectEvent(() => onShown?.());
  useEffect(() => {
    if (isShown) tell();
  }, [isShown]);
  return (
    <View>
      {!isShown && !isHeldBack && (
        <View style={{ position: 'absolute', left: 0, right: 0 }}>
          <LoadingState />
        </View>
      )}
      <Column
        gap="md"
        maxWidth={maxWidth}
        aria-hidden={!isShown}
        importantForAccessibility={isShown ? 'auto' : 'no-hide-descendants'}
        pointerEvents={isShown ? 'auto' : 'none'}
        style={!isShown && { opacity: 0 }}
      >
        <Awaiting value={begin}>{children}</Awaiting>
      </Column>
    </View>
  );
}
