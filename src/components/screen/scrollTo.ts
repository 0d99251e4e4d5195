import { createContext, useCallback, useRef } from 'react';
import type { ScrollView, View } from 'react-native';

/** Leaves room above a field for its label, and for some of what comes before it. */
const ROOM_ABOVE = 72;

type ScrollTo = (target: Pick<View, 'measureLayout'>) => void;

/** Brings a part of the screen into sight. Each `Screen` that scrolls gives its own. */
export const ScrollToContext = createContext<ScrollTo>(() => {});

export function useScrollTo() {
  const scroller = useRef<ScrollView>(null);
  const content = useRef<View>(null);
  const scrollTo: ScrollTo = useCallback((target) => {
    if (!content.current) return;
    target.measureLayout(content.current, (_x, y) =>
      scroller.current?.scrollTo({ y: Math.max(0, y - ROOM_ABOVE), animated: true }),
    );
  }, []);
  return { scroller, content, scrollTo };
}
