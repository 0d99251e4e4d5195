import { useRef, useState } from 'react';
import type { View } from 'react-native';

/**
 * Measures where a view begins in the window. A `KeyboardAvoidingView` needs this of its parent, as `keyboardVerticalOffset`,
 * since it only knows its own place in there.
 */
export function useWindowTop() {
  const frame = useRef<View>(null);
  const [top, setTop] = useState(0);
  const measure = () => frame.current?.measureInWindow((_x, y) => setTop(y));
  return { frame, measure, top };
}
