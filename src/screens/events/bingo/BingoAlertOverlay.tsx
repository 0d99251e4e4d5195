/*
 * Brings a message in over the whole screen, holds it, fades it out and then calls `onDismiss`, so
 * that the parent can unmount it. One effect starts all of this on mounting, so another winner
 * needs a new instance, for example through another `key`. Opacity moves the backdrop with its
 * content, scale the content alone.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Animated, StyleSheet } from 'react-native';

import { Text } from '@/components/basics/Text';
import { feel } from '@/services/device/feel';
import { colors, spacing } from '@/theme/tokens';

interface BingoAlertOverlayProps {
  winnerName: string;
  isMyFacility: boolean;
  onDismiss: () => void;
}

/**
 * Counted from mounting, so it includes the fade-in of 200 ms. The fade-out starts at 3000 ms and
 * `onDismiss` follows at about 3800 ms.
 */
const SHOWN_MS = 3000;
const useNativeDriver = true;

/** Celebrates over the whole screen, and takes no taps away from what lies below. */
export function BingoAlertOverlay({ winnerName, isMyFacility, onDismiss }: BingoAlertOverlayProps) {
  const [opacity] = useState(() => new Animated.Value(0));
  const [scale] = useState(() => new Animated.Value(0.85));
  // Calls the latest `onDismiss` without being a dependency of the effect, where each new function
  // from the parent would start the timer again.
  const dismiss = useEffectEvent(onDismiss);
  useEffect(() => {
    feel('success');
    Animated.parallel([
      Animated.timing(opacity, { toValue: 1, duration: 200, useNativeDriver }),
      Animated.spring(scale, { toValue: 1, friction: 5, tension: 100, useNativeDriver }),
    ]).start();
    const timer = setTimeout(
      () =>
        Animated.parallel([
          Animated.timing(opacity, { toValue: 0, duration: 800, useNativeDriver }),
          Animated.timing(scale, { toValue: 0.9, duration: 800, useNativeDriver }),
        ]).start(() => dismiss()),
      SHOWN_MS,
    );
    // Unmounting before the time is up cancels the fade-out that has yet to start, and with it the
    // call of `dismiss`.
    return () => clearTimeout(timer);
  }, [opacity, scale]);

  return (
    <Animated.View
      aria-live="assertive"
      style={[
        StyleSheet.absoluteFill,
        {
          pointerEvents: 'none',
          alignItems: 'center',
          justifyContent: 'center',
          gap: spacing.md,
          padding: spacing.lg,
          backgroundColor: 'rgba(13, 42, 13, 0.92)',
          opacity,
        },
      ]}
    >
      <Animated.View style={{ alignItems: 'center', gap: spacing.md, transform: [{ scale }] }}>
        <Text style={{ fontSize: 72, lineHeight: 88 }} maxFontSizeMultiplier={1} aria-hidden>
          🎉
        </Text>
        <Text
          weight="bold"
          maxFontSizeMultiplier={1}
          style={{
            color: '#4cff7e',
            fontSize: 64,
            lineHeight: 76,
            textShadowColor: '#4cff7e99',
            textShadowRadius: 24,
          }}
        >
          BINGO!
        </Text>
        <Text size="heading" weight="semiBold" color={colors.white} align="center">
          {isMyFacility ? 'Your tent got BINGO!' : `${winnerName} got BINGO!`}
        </Text>
      </Animated.View>
    </Animated.View>
  );
}
