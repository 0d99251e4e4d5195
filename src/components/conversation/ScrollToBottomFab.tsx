import { memo, useEffect, useRef } from 'react';
import { Animated, View } from 'react-native';

import { colors } from '@/theme/tokens';

import { Disc } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Touchable } from '../basics/Touchable';

const SIZE = 40;
const FADE_MS = 180;

interface ScrollToBottomFabProps {
  visible: boolean;
  onPress: () => void;
  bottomOffset?: number;
  accessibilityLabel?: string;
}

/** Lies over a list, and brings it back to what is newest. */
export const ScrollToBottomFab = memo(function ScrollToBottomFab({
  visible,
  onPress,
  bottomOffset = 16,
  accessibilityLabel = 'Scroll to latest message',
}: ScrollToBottomFabProps) {
  const opacity = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: visible ? 1 : 0,
      duration: FADE_MS,
      useNativeDriver: true,
    });
    fade.start();
    return () => fade.stop();
  }, [opacity, visible]);

  return (
    <View
      pointerEvents={visible ? 'box-none' : 'none'}
      style={{
        position: 'absolute',
        left: 0,
        right: 0,
        bottom: bottomOffset,
        alignItems: 'center',
        zIndex: 1,
      }}
    >
      <Animated.View style={{ opacity }}>
        <Touchable
          accessibilityLabel={accessibilityLabel}
          aria-hidden={!visible}
          tabIndex={visible ? 0 : -1}
          hitSlop={8}
          onPress={onPress}
          style={{ alignItems: 'center' }}
        >
          <Disc size={SIZE} background={colors.hvRed} style={{ boxShadow: '0 2px 6px rgba(0, 0, 0, 0.35)' }}>
            <Icon name="arrow-down" color={colors.white} />
          </Disc>
        </Touchable>
      </Animated.View>
    </View>
  );
});
