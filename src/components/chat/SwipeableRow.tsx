import { useRef, useState, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import ReanimatedSwipeable, {
  SwipeDirection,
  type SwipeableMethods,
} from 'react-native-gesture-handler/ReanimatedSwipeable';
import Animated, {
  interpolate,
  useAnimatedReaction,
  useAnimatedStyle,
  type SharedValue,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';

import { feel } from '@/services/device/feel';
import { contrastBetween, TEXT_CONTRAST } from '@/theme/ink';

import { Column } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';

const PANEL_WIDTH = 100;
/** How far the row must be dragged for its action to open. */
const OPENS_AT = 80;
/** The edge of the screen is for going back. */
const EDGE = 25;
const FRICTION = 2;
const MIN_DRAG = 15;
const WHITE = '#FFFFFF';
const BLACK = '#000000';

export interface SwipeAction {
  icon: IconName;
  label: string;
  color: ColorValue;
  onTrigger: () => void;
}

interface SwipeableRowProps {
  /** The action that appears when the row is dragged to the right. */
  leftAction?: SwipeAction;
  /** The action that appears when the row is dragged to the left. */
  rightAction?: SwipeAction;
  /** Hides what lies under the row until it moves. */
  backgroundColor: ColorValue;
  /** The action waits for a tap on what the drag has shown. Otherwise the drag is enough. */
  tapToConfirm?: boolean;
  children: ReactNode;
}

type Side = 'left' | 'right';

/**
 * A row with actions that are reached by dragging it. The list needs a GestureHandlerRootView around it. Every action must
 * also have a button elsewhere, for people who can't drag.
 */
export function SwipeableRow({
  leftAction,
  rightAction,
  backgroundColor,
  tapToConfirm = false,
  children,
}: SwipeableRowProps) {
  const row = useRef<SwipeableMethods>(null);
  const [openSide, setOpenSide] = useState<Side | null>(null);
  const actions = { left: leftAction, right: rightAction };

  function panelOf(side: Side, offset: SharedValue<number>, { close }: SwipeableMethods) {
    const action = actions[side];
    if (!action) return null;
    const trigger = () => {
      close();
      action.onTrigger();
    };
    return (
      <Panel {...action} side={side} offset={offset} onPress={openSide === side ? trigger : undefined} />
    );
  }

  function finishOpening(side: Side) {
    if (tapToConfirm) return setOpenSide(side);
    row.current?.close();
    actions[side]?.onTrigger();
  }

  return (
    <ReanimatedSwipeable
      ref={row}
      enabled={Boolean(leftAction ?? rightAction)}
      friction={FRICTION}
      leftThreshold={OPENS_AT}
      rightThreshold={OPENS_AT}
      dragOffsetFromLeftEdge={MIN_DRAG}
      dragOffsetFromRightEdge={MIN_DRAG}
      overshootLeft={false}
      overshootRight={false}
      hitSlop={{ left: -EDGE }}
      renderLeftActions={(_progress, offset, methods) => panelOf('left', offset, methods)}
      renderRightActions={(_progress, offset, methods) => panelOf('right', offset, methods)}
      onSwipeableWillClose={() => setOpenSide(null)}
      onSwipeableOpen={(direction) => finishOpening(direction === SwipeDirection.RIGHT ? 'left' : 'right')}
    >
      <Column background={backgroundColor}>{children}</Column>
    </ReanimatedSwipeable>
  );
}

interface PanelProps extends Omit<SwipeAction, 'onTrigger'> {
  side: Side;
  /** How far the row has moved to the right. */
  offset: SharedValue<number>;
  /** Given only while the action lies open. */
  onPress?: () => void;
}

function Panel({ icon, label, color, side, offset, onPress }: PanelProps) {
  const sign = side === 'left' ? 1 : -1;
  const isPale = contrastBetween(WHITE, useColor(color)) < TEXT_CONTRAST;
  const ink = isPale ? BLACK : WHITE;
  useAnimatedReaction(
    () => offset.value * sign > OPENS_AT,
    (isPast, wasPast) => {
      if (isPast && wasPast === false) scheduleOnRN(tick);
    },
  );
  const fade = useAnimatedStyle(() => ({
    opacity: interpolate(offset.value * sign, [0, OPENS_AT / 2, OPENS_AT], [0, 0.7, 1], 'clamp'),
  }));
  const growth = useAnimatedStyle(() => ({
    transform: [
      { scale: interpolate(offset.value * sign, [0, OPENS_AT / 2, OPENS_AT], [0.3, 0.7, 1], 'clamp') },
    ],
  }));
  return (
    <Animated.View style={[styles.panel, fade]} aria-hidden={!onPress}>
      <Touchable
        accessibilityLabel={label}
        disabled={!onPress}
        disabledOpacity={1}
        onPress={onPress}
        style={styles.fill}
      >
        <Column fill center background={color}>
          <Animated.View style={[styles.content, growth]}>
            <Icon name={icon} size={24} color={ink} />
            <Text size="tiny" weight="bold" color={ink} numberOfLines={1} maxFontSizeMultiplier={1.5}>
              {label}
            </Text>
          </Animated.View>
        </Column>
      </Touchable>
    </Animated.View>
  );
}

/** Lets the phone vibrate once the row has been dragged far enough. */
function tick(): void {
  feel('medium');
}

const styles = StyleSheet.create({
  panel: { width: PANEL_WIDTH },
  fill: { flex: 1, justifyContent: 'flex-start' },
  content: { alignItems: 'center', gap: 4 },
});
