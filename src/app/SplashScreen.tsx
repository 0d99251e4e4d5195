import { useEffect, useState } from 'react';
import { Animated, Dimensions, View } from 'react-native';

import { colors } from '../theme/tokens';

const MARK_SIZE = Dimensions.get('window').width * 0.28;

/** The app's logo fades in, stays for a moment and fades out. */
export function SplashScreen({ onAnimationComplete }: { onAnimationComplete: () => void }) {
  const [opacity] = useState(() => new Animated.Value(0));
  const [scale] = useState(() => new Animated.Value(0.8));

  useEffect(() => {
    const animation = Animated.sequence([
      Animated.delay(100),
      Animated.parallel([
        Animated.timing(opacity, { toValue: 1, duration: 400, useNativeDriver: true }),
        Animated.spring(scale, { toValue: 1, friction: 8, tension: 40, useNativeDriver: true }),
      ]),
      Animated.delay(500),
      Animated.timing(opacity, { toValue: 0, duration: 250, useNativeDriver: true }),
    ]);
    animation.start(({ finished }) => finished && onAnimationComplete());
    return () => animation.stop();
    // The animation plays only once, even if its parent is drawn again.
    // eslint-disable-next-line react-hooks/exhaustive-deps
  }, []);

  return (
    <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.hvRed }}>
      <Animated.Image
        accessibilityLabel="Sentrova"
        source={require('../../assets/hv-icon-white.png')}
        resizeMode="contain"
        style={{ width: MARK_SIZE, height: MARK_SIZE, opacity, transform: [{ scale }] }}
      />
    </View>
  );
}
