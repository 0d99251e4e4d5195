import { useRef } from 'react';
import type { GestureResponderEvent, PressableProps } from 'react-native';

import { isStray } from '@/services/device/strayTouches';

import type { Key } from './keys';

/** A finger that goes further scrolls. */
const MOST_MOVE = 16;
/** A browser reports the press of a touch within this time. */
const PRESS_FOLLOWS_MS = 600;

interface Place {
  pageX: number;
  pageY: number;
}

type Handlers = Pick<PressableProps, 'onPress' | 'onTouchStart' | 'onTouchEnd' | 'onTouchCancel'>;

/**
 * The event handlers of a pad's keys. Presses only count for one finger at a time, so two thumbs that type in turn would
 * lose digits: a key counts when its finger lifts or the next one comes down. Mice, keyboards and screen readers press.
 */
export function useThumbs(onKey: (key: Key) => void): (key: Key) => Handlers {
  const held = useRef<{ key: Key; from: Place } | null>(null);
  const touchedAt = useRef(0);

  return (key) => ({
    onTouchStart(event) {
      if (isStray(event)) return;
      if (held.current && event.nativeEvent.touches.length > 1) onKey(held.current.key);
      held.current = { key, from: placeOf(event) };
      touchedAt.current = Date.now();
    },
    onTouchEnd(event) {
      touchedAt.current = Date.now();
      if (held.current?.key !== key) return;
      const { from } = held.current;
      const to = placeOf(event);
      held.current = null;
      if (Math.hypot(to.pageX - from.pageX, to.pageY - from.pageY) <= MOST_MOVE) onKey(key);
    },
    onTouchCancel() {
      held.current = null;
    },
    onPress() {
      if (!held.current && Date.now() - touchedAt.current > PRESS_FOLLOWS_MS) onKey(key);
    },
  });
}

function placeOf({ nativeEvent }: GestureResponderEvent): Place {
  const { pageX, pageY } = nativeEvent.changedTouches[0] ?? nativeEvent;
  return { pageX, pageY };
}
