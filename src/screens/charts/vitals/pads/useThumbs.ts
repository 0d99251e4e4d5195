import { useRef } from 'react';
import type { GestureResponderEvent, PressableProps } from 'react-native';

import { isStrayKey } from '@/services/device/strayTouches';

import type { Key } from './keys';

/** A finger that goes further scrolls. */
const MOST_MOVE = 16;
/** A browser reports the press of a touch within this time. */
const PRESS_FOLLOWS_MS = 600;

interface Place {
  pageX: number;
  pageY: number;
}

interface HeldKey {
  key: Key;
  finger: string;
  from: Place;
}

type Handlers = Pick<PressableProps, 'onPress' | 'onTouchStart' | 'onTouchEnd' | 'onTouchCancel'>;

/**
 * The event handlers of a pad's keys. Presses only count for one finger at a time, so two thumbs that type in turn would
 * lose digits: a key counts when its finger lifts or the next one comes down. Mice, keyboards and screen readers press.
 *
 * While a finger is down, Android reports each further one at the first one's key. `findKey` gets that key and tells which
 * one the finger is on. Null if it is beside the pad.
 */
export function useThumbs(
  onKey: (key: Key) => void,
  findKey: (place: Place, reported: Key) => Key | null,
): (key: Key) => Handlers {
  const held = useRef<HeldKey | null>(null);
  const touchedAt = useRef(0);

  return (reported) => ({
    onTouchStart(event) {
      if (isStrayKey(event)) return;
      const { finger, ...from } = touchOf(event);
      const isFurther = event.nativeEvent.touches.length > 1;
      const key = isFurther ? findKey(from, reported) : reported;
      if (key === null) return;
      if (held.current && isFurther) onKey(held.current.key);
      held.current = { key, finger, from };
      touchedAt.current = Date.now();
    },
    onTouchEnd(event) {
      touchedAt.current = Date.now();
      const { finger, ...to } = touchOf(event);
      if (!held.current || held.current.finger !== finger) return;
      const { key, from } = held.current;
      held.current = null;
      if (Math.hypot(to.pageX - from.pageX, to.pageY - from.pageY) <= MOST_MOVE) onKey(key);
    },
    onTouchCancel() {
      held.current = null;
    },
    onPress() {
      if (!held.current && Date.now() - touchedAt.current > PRESS_FOLLOWS_MS) onKey(reported);
    },
  });
}

function touchOf({ nativeEvent }: GestureResponderEvent): Place & { finger: string } {
  const { identifier, pageX, pageY } = nativeEvent.changedTouches[0] ?? nativeEvent;
  return { finger: identifier, pageX, pageY };
}
