import { useLayoutEffect, useRef, useState } from 'react';
import { Animated, type GestureResponderEvent, type ViewProps } from 'react-native';

import { placeAt, pointAt, withinReach, type DrawnView, type Point, type Size } from './mapView';

/** A finger that moves less than this is the tap of a shaking hand. */
const MAX_TAP_MOVEMENT = 8;

/** Where the fingers are: their middle, and how far they are apart. */
interface Grip extends Point {
  count: number;
  spread: number;
}

interface GesturesOptions {
  view: DrawnView;
  size: Size;
  /** How far the drawing reaches beyond the edges of its visible part. */
  spare: Size;
  onChange: (view: DrawnView) => void;
  /** Called with the tapped point, counted from the middle of the map. */
  onTap: (at: Point) => void;
}

/**
 * Lets one finger move the drawing, and two fingers enlarge it. During the gesture the drawing is only shifted and scaled.
 * It is drawn anew once the fingers are gone or its edge comes into sight.
 */
export function useMapGestures({ view, size, spare, onChange, onTap }: GesturesOptions) {
  /** The view to which the fingers have moved the map, and the last view that was asked to be drawn. */
  const wanted = useRef(view);
  const asked = useRef(view);
  const grip = useRef<Grip | null>(null);
  const way = useRef(0);
  const [shown] = useState(() => ({
    x: new Animated.Value(0),
    y: new Animated.Value(0),
    zoom: new Animated.Value(1),
  }));

  function shift(): Point {
    const zoom = wanted.current.scale / view.scale;
    const { x, y } = pointAt(view, wanted.current.center);
    shown.x.setValue(-x * zoom);
    shown.y.setValue(-y * zoom);
    shown.zoom.setValue(zoom);
    return { x, y };
  }
  useLayoutEffect(() => {
    if (view !== asked.current) wanted.current = asked.current = view;
    shift();
    // eslint-disable-next-line react-hooks/exhaustive-deps -- only another drawing stands in another place
  }, [view]);

  function drawAnew() {
    asked.current = wanted.current;
    onChange(wanted.current);
  }

  function move({ nativeEvent }: GestureResponderEvent) {
    const now = gripOf(nativeEvent.touches.length > 0 ? nativeEvent.touches : [nativeEvent]);
    const before = grip.current;
    grip.current = now;
    // When a finger has come or gone, the positions can't be compared with the last ones.
    if (!before || before.count !== now.count) return;
    const [right, down] = [now.x - before.x, now.y - before.y];
    way.current += Math.hypot(right, down) + Math.abs(now.spread - before.spread);
    const { center, scale } = wanted.current;
    const factor = now.count > 1 && before.spread > 0 ? now.spread / before.spread : 1;
    const enlarged = withinReach(scale * factor, size);
    // The place under the fingers stays under them.
    const middle = { x: now.x - size.width / 2, y: now.y - size.height / 2 };
    const held = placeAt({ center, scale }, { x: middle.x - right, y: middle.y - down });
    wanted.current = {
      center: placeAt({ center: held, scale: enlarged }, { x: -middle.x, y: -middle.y }),
      scale: enlarged,
    };
    const { x, y } = shift();
    if (Math.abs(x) > spare.width || Math.abs(y) > spare.height) drawAnew();
  }

  function end({ nativeEvent: { locationX, locationY } }: GestureResponderEvent) {
    grip.current = null;
    if (way.current > MAX_TAP_MOVEMENT) drawAnew();
    else onTap({ x: locationX - size.width / 2, y: locationY - size.height / 2 });
  }

  const handlers: ViewProps = {
    onStartShouldSetResponder: () => true,
    onMoveShouldSetResponder: () => true,
    onResponderTerminationRequest: () => false,
    onResponderGrant(event) {
      grip.current = null;
      way.current = 0;
      move(event);
    },
    onResponderMove: move,
    onResponderRelease: end,
    onResponderTerminate: drawAnew,
  };
  return {
    handlers,
    transform: [{ translateX: shown.x }, { translateY: shown.y }, { scale: shown.zoom }],
  };
}

function gripOf(touches: readonly { pageX: number; pageY: number }[]): Grip {
  const x = touches.reduce((sum, { pageX }) => sum + pageX, 0) / touches.length;
  const y = touches.reduce((sum, { pageY }) => sum + pageY, 0) / touches.length;
  const spread = Math.hypot(touches[0]!.pageX - x, touches[0]!.pageY - y);
  return { x, y, count: touches.length, spread };
}
