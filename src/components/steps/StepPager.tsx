import { Children, useEffect, useState, type ReactNode } from 'react';
import { Animated, Easing, StyleSheet, useWindowDimensions, View } from 'react-native';

const SLIDE_MS = 300;

interface StepPagerProps {
  step: number;
  children: ReactNode;
}

/**
 * Shows one of its children, and slides to another when the step changes. A child is made when it first comes into view, and
 * keeps its place after that.
 */
export function StepPager({ step, children }: StepPagerProps) {
  const { width } = useWindowDimensions();
  const [position] = useState(() => new Animated.Value(step));
  /** The step at which the last slide ended. It stays visible until the next slide has ended. */
  const [settled, setSettled] = useState(step);
  const [seen, setSeen] = useState([step]);
  if (!seen.includes(step)) setSeen([...seen, step]);

  useEffect(() => {
    const slide = Animated.timing(position, {
      toValue: step,
      duration: SLIDE_MS,
      easing: Easing.bezier(0.25, 0.1, 0.25, 1),
      useNativeDriver: true,
    });
    slide.start(({ finished }) => finished && setSettled(step));
    return () => slide.stop();
  }, [position, step]);

  return (
    <View style={{ flex: 1, overflow: 'hidden' }}>
      {Children.map(children, (panel, index) => {
        if (!seen.includes(index)) return null;
        const isShown = index === step || index === settled;
        const translateX = position.interpolate({
          inputRange: [index - 1, index + 1],
          outputRange: [width, -width],
        });
        return (
          <Animated.View
            aria-hidden={index !== step}
            style={[
              StyleSheet.absoluteFill,
              { transform: [{ translateX }], display: isShown ? 'flex' : 'none' },
            ]}
          >
            {panel}
          </Animated.View>
        );
      })}
    </View>
  );
}
