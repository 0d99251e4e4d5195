import { useEffect, useRef, type ReactNode } from 'react';
import { View } from 'react-native';

/** What something else may cover as a whole: then it can neither be read out nor be reached by keyboard. */
export function Beneath({ isCovered, children }: { isCovered: boolean; children: ReactNode }) {
  const view = useRef<View & { inert?: boolean }>(null);
  useEffect(() => {
    // Only browsers know it, and only by this name.
    if (view.current) view.current.inert = isCovered;
  }, [isCovered]);
  return (
    <View ref={view} aria-hidden={isCovered} style={{ flex: 1 }}>
      {children}
    </View>
  );
}
