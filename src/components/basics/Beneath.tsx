import { useEffect, useRef, type ReactNode } from 'react';
import { View } from 'react-native';

/**
 * Content that something else may cover as a whole. Screen readers can't reach it then, nor can the keyboard in a browser.
 */
export function Beneath({ isCovered, children }: { isCovered: boolean; children: ReactNode }) {
  const view = useRef<View & { inert?: boolean }>(null);
  useEffect(() => {
    // `inert` exists only in browsers, and React Native has no property for it.
    if (view.current) view.current.inert = isCovered;
  }, [isCovered]);
  return (
    <View ref={view} aria-hidden={isCovered} style={{ flex: 1 }}>
      {children}
    </View>
  );
}
