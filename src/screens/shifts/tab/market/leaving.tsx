/*
 * Lets a list go on showing a removed item until its row has slid away. The hook puts each leaving
 * item back into the caller's current list at its old index, and the component slides one row out
 * and then calls `onGone`. An item is recorded with `leave` while it is still shown, `isLeaving`
 * turns true once the caller's list no longer holds it, and `finish` drops the record.
 */
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import { Animated, useWindowDimensions } from 'react-native';

import { whileSeen } from '@/lib/whileSeen';

const SLIDE_MS = 220;

interface Leaving<Item> {
  item: Item;
  index: number;
}

/** Keeps an item in its place in a list until it has slid away, so that the user sees what their tap has removed. */
export function useLeaving<Item>(items: Item[] | undefined, keyOf: (item: Item) => string) {
  const [leaving, setLeaving] = useState<Leaving<Item>[]>([]);
  const isIn = (list: Item[], item: Item) => list.some((other) => keyOf(other) === keyOf(item));
  // With items A and C and B leaving from index 1, this gives A, B, C. An item that the list still
  // has, or has again, is skipped so that it doesn't appear twice. An undefined list stays
  // undefined.
  const shown = leaving.reduce(
    (list, { item, index }) =>
      list && !isIn(list, item) ? [...list.slice(0, index), item, ...list.slice(index)] : list,
    items,
  );
  return {
    shown,
    isLeaving: (item: Item) => items !== undefined && !isIn(items, item),
    // The index is found by identity in `shown`, so pass the very object that was rendered from
    // there.
    leave: (item: Item) =>
      setLeaving((others) => [...others, { item, index: shown?.findIndex((other) => other === item) ?? 0 }]),
    finish: (item: Item) =>
      setLeaving((others) => others.filter((other) => keyOf(other.item) !== keyOf(item))),
  };
}

interface SlideAwayProps {
  isLeaving: boolean;
  onGone: () => void;
  children: ReactNode;
}

/** Slides its content out to the right once `isLeaving`, while the rows below move up. */
export function SlideAway({ isLeaving, onGone, children }: SlideAwayProps) {
  const { width } = useWindowDimensions();
  // Measured only while the row is at rest. Once it leaves, its layout is ignored, or the
  // shrinking height would change the start value of its own animation.
  const [height, setHeight] = useState(0);
  const [progress] = useState(() => new Animated.Value(0));
  // An effect event, so that a new `onGone` in a later render doesn't restart the slide.
  const finish = useEffectEvent(onGone);

  useEffect(() => {
    if (!isLeaving) return;
    // The native driver can't animate `height`, so this one runs in JavaScript.
    const slide = Animated.timing(progress, { toValue: 1, duration: SLIDE_MS, useNativeDriver: false });
    slide.start(() => finish());
    // Also runs if the row stops leaving. Resetting to 0 brings it back to full height and to its
    // place.
    return () => {
      slide.stop();
      progress.setValue(0);
    };
  }, [isLeaving, progress]);

  const between = (from: number, to: number) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  return (
    <Animated.View
      pointerEvents={isLeaving ? 'none' : 'auto'}
      aria-hidden={isLeaving}
      onLayout={isLeaving ? undefined : whileSeen((layout) => setHeight(layout.height))}
      style={isLeaving && { height: between(height, 0), transform: [{ translateX: between(0, width) }] }}
    >
      {children}
    </Animated.View>
  );
}
