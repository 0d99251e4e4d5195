import { useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import { Animated, Keyboard, StyleSheet } from 'react-native';

import { messageOf } from '@/lib/text/errorText';
import { playDispatchAlert } from '@/services/device/alertSound';
import { inkOn } from '@/theme/ink';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useCover, useInFront } from '@/components/overlays/inFront';
import { feel } from '@/services/device/feel';

const APPEARS_MS = 200;
const KNOCKS_AFTER_MS = 300;
const STAYS_MS = 2200;
const LEAVES_MS = 600;

export interface Flash {
  color: `#${string}`;
  badge: string;
  title: string;
  lines: (string | null)[];
  /** Begins the log line of a sound that failed. */
  tag: string;
}

interface AlertFlashProps extends Flash {
  /** The alert makes no sound, since one for the same call has just sounded. */
  isQuiet?: boolean;
  onEnd: () => void;
}

/**
 * Fills the screen for three seconds, whatever is open there. It takes the touches until it has gone: nobody presses what
 * they can't read.
 */
export function AlertFlash({ color, badge, title, lines, tag, isQuiet, onEnd }: AlertFlashProps) {
  const [opacity] = useState(() => new Animated.Value(0));
  const [scale] = useState(() => new Animated.Value(0.9));
  // White gets lost on green and amber.
  const ink = inkOn(color, colors.white);
  const end = useEffectEvent(onEnd);
  useCover();
  const sound = useEffectEvent(async () => {
    if (isQuiet) return;
    await playDispatchAlert().catch((error) =>
      console.warn(`${tag} Sound playback failed:`, messageOf(error)),
    );
  });

  useEffect(() => {
    const move = (value: Animated.Value, toValue: number, duration: number) =>
      Animated.timing(value, { toValue, duration, useNativeDriver: true });
    const leave = () =>
      Animated.parallel([move(opacity, 0, LEAVES_MS), move(scale, 0.95, LEAVES_MS)]).start(
        ({ finished }) => finished && end(),
      );
    feel('warning');
    void sound();
    Animated.parallel([move(opacity, 1, APPEARS_MS), move(scale, 1, APPEARS_MS)]).start();
    const timers = [
      setTimeout(() => feel('heavy'), APPEARS_MS + KNOCKS_AFTER_MS),
      setTimeout(leave, APPEARS_MS + STAYS_MS),
    ];
    return () => timers.forEach(clearTimeout);
  }, [opacity, scale]);

  return useInFront(
    <Animated.View
      role="alert"
      aria-live="assertive"
      style={[StyleSheet.absoluteFill, { backgroundColor: tint(color, 'EB'), opacity }]}
    >
      <AboveKeyboard scale={scale}>
        <Column align="center" gap="md" pad="lg">
          <Column padX="md" padY="sm" background="#FFFFFF14" border="#FFFFFF66" style={{ borderRadius: 999 }}>
            <Text weight="bold" color={ink}>
              {badge}
            </Text>
          </Column>
          <Text weight="bold" align="center" color={ink} style={{ fontSize: 36, lineHeight: 44 }}>
            {title}
          </Text>
          {lines.map(
            (line) =>
              line && (
                <Text
                  key={line}
                  size="headline"
                  weight="semiBold"
                  align="center"
                  color={ink}
                  numberOfLines={2}
                >
                  {line}
                </Text>
              ),
          )}
        </Column>
      </AboveKeyboard>
    </Animated.View>,
  );
}

/**
 * Centers the alert in the part of the screen that the keyboard leaves free. A view that avoids the keyboard doesn't notice
 * one that is open already.
 */
function AboveKeyboard({ scale, children }: { scale: Animated.Value; children: ReactNode }) {
  const [height, setHeight] = useState(0);
  const free = (Keyboard.isVisible() && Keyboard.metrics()?.screenY) || height;
  return (
    <Animated.View
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={{
        flex: 1,
        justifyContent: 'center',
        paddingBottom: Math.max(0, height - free),
        transform: [{ scale }],
      }}
    >
      {children}
    </Animated.View>
  );
}
