/*
 * Shows a line of text below the top inset, fades it in and out, and then tells its owner to
 * remove it. It lets touches through, so the screen beneath stays usable.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Animated } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { colors, radii, spacing } from '@/theme/tokens';
import { Text } from '@/components/basics/Text';
import { useInFront } from '@/components/overlays/inFront';

interface ClearedBannerProps {
  text: string;
  onEnd: () => void;
}

/** Says in passing that the call is over. */
export function ClearedBanner({ text, onEnd }: ClearedBannerProps) {
  const insets = useSafeAreaInsets();
  const [opacity] = useState(() => new Animated.Value(0));
  // Calls the latest onEnd without making it a dependency, so a new callback doesn't restart the
  // fade.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const fade = (toValue: number, duration: number) =>
      Animated.timing(opacity, { toValue, duration, useNativeDriver: true });
    // Takes 200 + 2000 + 400 = 2600 ms in all.
    const showing = Animated.sequence([fade(1, 200), Animated.delay(2000), fade(0, 400)]);
    showing.start(({ finished }) => finished && end());
    // Stopping reports finished as false, so a banner that is replaced early doesn't call onEnd.
    return () => showing.stop();
  }, [opacity]);
  return useInFront(
    <Animated.View
      role="status"
      style={{
        position: 'absolute',
        top: insets.top + spacing.lg,
        left: spacing.md,
        right: spacing.md,
        padding: spacing.md,
        borderRadius: radii.md,
        backgroundColor: 'rgba(0,0,0,0.8)',
        pointerEvents: 'none',
        opacity,
      }}
    >
      <Text size="action" weight="semiBold" align="center" color={colors.white}>
        {text}
      </Text>
    </Animated.View>,
  );
}
