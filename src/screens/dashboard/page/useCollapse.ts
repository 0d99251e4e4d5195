import { useState } from 'react';
import { Animated, type NativeScrollEvent, type NativeSyntheticEvent } from 'react-native';

const UNMEASURED = 1400;
const FADES_OVER = 50;

/** The scroll offsets between which cards go up under the header, if they end at `end`. Null if there are none. */
export function collapseRange(end: number): [number, number] | null {
  return end > 0 ? [Math.max(0, end - FADES_OVER), end] : null;
}

/**
 * How far the cards of the shifts have gone up under the header: from 0 to 1. It follows the scrolling by itself, without
 * drawing the page again.
 */
export function useCollapse() {
  const [offset] = useState(() => new Animated.Value(0));
  /** How far below the header the cards end. */
  const [end, setEnd] = useState(UNMEASURED);
  const [isCollapsed, setCollapsed] = useState(false);
  const range = collapseRange(end);
  const progress = offset.interpolate({
    inputRange: range ?? [0, 1],
    outputRange: range ? [0, 1] : [0, 0],
    extrapolate: 'clamp',
  });

  const onScroll = Animated.event([{ nativeEvent: { contentOffset: { y: offset } } }], {
    useNativeDriver: true,
    // The shift that takes the title's place can be tapped only once the cards are gone.
    listener: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
      setCollapsed(range !== null && nativeEvent.contentOffset.y >= range[1]),
  });
  return { progress, isCollapsed, onScroll, setEnd };
}

export type Collapse = ReturnType<typeof useCollapse>;

/** An opacity that falls from 1 to 0 while the cards go up under the header. */
export const fading = (progress: Collapse['progress']) =>
  progress.interpolate({ inputRange: [0, 1], outputRange: [1, 0] });
