/*
 * Draws one square of the bingo card: either the fixed free one, or a checkbox with its text, a
 * dot for each mark and a disc if the viewer's own tent has marked it. It keeps no marks itself.
 * They come from the parent as props, and a press only gives feedback and passes the tap on.
 * `TentDot` also serves the legend, so a tent's color looks the same in both places.
 */
import { useState } from 'react';
import { Animated } from 'react-native';

import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useLine } from '@/components/basics/useColor';
import { feel } from '@/services/device/feel';
import { tint } from '@/theme/tint';
import { colors, radii } from '@/theme/tokens';

interface BingoCellProps {
  /** The cell's width; it is a little higher. */
  size: number;
  /** Whether this is the free cell in the middle. */
  isFree?: boolean;
  label?: string;
  isMyMark?: boolean;
  /** The colors of the tents that have marked the cell. */
  dots?: readonly `#${string}`[];
  disabled?: boolean;
  onPress?: () => void;
}

/**
 * A cell 60 wide becomes 63 high.
 */
const HEIGHT = 1.05;
const MARKED = '#0d2a0d';
const useNativeDriver = true;

export function BingoCell({
  size,
  isFree,
  label = '',
  isMyMark = false,
  dots = [],
  disabled,
  onPress,
}: BingoCellProps) {
  // The initializer keeps one animated value over all renders. It stands before the early return
  // for the free cell, since hooks must run in the same order each time.
  const [scale] = useState(() => new Animated.Value(1));
  const frame = { width: size, height: size * HEIGHT };
  if (isFree) {
    return (
      <Column center background="surface" border="primary" radius="sm" style={frame}>
        <Icon name="star" size={size * 0.3} color="primary" />
        <Text size="tiny" weight="bold" color="primary" maxFontSizeMultiplier={1}>
          FREE
        </Text>
      </Column>
    );
  }

  function press() {
    feel('medium');
    Animated.sequence([
      Animated.timing(scale, { toValue: 0.88, duration: 80, useNativeDriver }),
      Animated.spring(scale, { toValue: 1, friction: 4, tension: 200, useNativeDriver }),
    ]).start();
    // Doesn't wait for the animation, so the parent can show the mark while the cell still springs
    // back.
    onPress?.();
  }

  // Follows the cell's width but never falls below 8: a width of 60 gives 7.8 and thus 8, a width
  // of 80 gives 10.4.
  const fontSize = Math.max(8, size * 0.13);
  return (
    <Animated.View style={{ transform: [{ scale }] }}>
      <Touchable
        accessibilityRole="checkbox"
        accessibilityLabel={label}
        aria-checked={isMyMark}
        disabled={disabled}
        disabledOpacity={1}
        onPress={press}
        style={{ ...frame, borderRadius: radii.sm }}
      >
        <Column
          center
          fill
          background={isMyMark ? MARKED : 'background'}
          border={isMyMark ? 'success' : true}
          radius="sm"
          style={{ padding: 2, paddingBottom: 8 }}
        >
          {isMyMark && (
            <Disc
              size={size * 0.75}
              background={tint(colors.success, '40')}
              style={{ position: 'absolute' }}
            />
          )}
          <Text
            capitals
            weight="semiBold"
            align="center"
            color={isMyMark ? colors.white : 'textPrimary'}
            numberOfLines={5}
            maxFontSizeMultiplier={1}
            style={{ fontSize, lineHeight: fontSize * 1.2, letterSpacing: 0 }}
          >
            {label}
          </Text>
          <Row gap={2} style={{ position: 'absolute', bottom: 3 }}>
            {dots.map((color, index) => (
              <TentDot key={index} size={6} color={color} />
            ))}
          </Row>
        </Column>
      </Touchable>
    </Animated.View>
  );
}

/**
 * A component of its own, so that `useLine` runs once in each dot. Called in a loop over the dots,
 * the number of hook calls would change with the marks.
 */
export function TentDot({ size, color }: { size: number; color: `#${string}` }) {
  return <Disc size={size} style={{ backgroundColor: useLine(color) }} />;
}
