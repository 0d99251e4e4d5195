import { useEffect, useState, type ReactNode } from 'react';
import { Animated, StyleSheet, useWindowDimensions, View } from 'react-native';

import { useColor, type ColorValue } from '../basics/useColor';
import { Layer } from './Layer';

/** Where a button lies in the window. */
export interface ButtonLayout {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface ButtonRevealProps {
  /** The button out of which the disc grows. Without it, the disc grows out of the middle of the window. */
  from?: ButtonLayout;
  /** The color of the disc. */
  color?: ColorValue;
  /** Called when the closing animation has ended. */
  onClosed: () => void;
  children: (close: () => void) => ReactNode;
}

/** Fills the window with a disc that grows out of a button, and then shows its content on it. */
export function ButtonReveal({ from, color = 'background', onClosed, children }: ButtonRevealProps) {
  const { width, height } = useWindowDimensions();
  const backgroundColor = useColor(color);
  const [disc] = useState(() => new Animated.Value(0));
  const [content] = useState(() => new Animated.Value(0));
  const [isOpen, setOpen] = useState(false);

  useEffect(() => {
    Animated.sequence([fade(disc, 1, 300), fade(content, 1, 200)]).start(() => setOpen(true));
  }, [disc, content]);

  const close = () =>
    Animated.sequence([fade(content, 0, 150), fade(disc, 0, 250)]).start(
      ({ finished }) => finished && onClosed(),
    );

  const button = from ?? { x: width / 2 - 50, y: height / 2 - 22, width: 100, height: 44 };
  const center = { x: button.x + button.width / 2, y: button.y + button.height / 2 };
  const toFarthestCorner = Math.hypot(
    Math.max(center.x, width - center.x),
    Math.max(center.y, height - center.y),
  );
  const diameter = 3 * toFarthestCorner;
  const scale = disc.interpolate({ inputRange: [0, 1], outputRange: [button.width / diameter, 1] });

  return (
    <Layer transparent navigationBarTranslucent onRequestClose={close}>
      <View style={{ flex: 1, overflow: 'hidden' }}>
        <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: '#00000080', opacity: disc }]} />
        <Animated.View
          style={{
            position: 'absolute',
            left: center.x - diameter / 2,
            top: center.y - diameter / 2,
            width: diameter,
            height: diameter,
            borderRadius: diameter / 2,
            backgroundColor,
            transform: [{ scale }],
          }}
        />
        {/* The content takes no taps while it opens: the second tap of a double tap is still meant for the button. */}
        <Animated.View
          testID="revealed"
          style={{ flex: 1, opacity: content, pointerEvents: isOpen ? 'auto' : 'none' }}
        >
          {children(close)}
        </Animated.View>
      </View>
    </Layer>
  );
}

function fade(value: Animated.Value, toValue: number, duration: number) {
  return Animated.timing(value, { toValue, duration, useNativeDriver: true });
}
