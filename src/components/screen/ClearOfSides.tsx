import type { ReactNode } from 'react';
import { View } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';

interface ClearOfSidesProps {
  /** A header or footer already keeps the children from the upper or lower edge. */
  isUnderHeader?: boolean;
  isOverFooter?: boolean;
  children: ReactNode;
}

/**
 * Keeps its children clear of the camera of a phone held sideways. The children themselves then get no insets at their
 * sides.
 */
export function ClearOfSides({ isUnderHeader, isOverFooter, children }: ClearOfSidesProps) {
  const insets = useSafeAreaInsets();
  const rest = {
    top: isUnderHeader ? 0 : insets.top,
    bottom: isOverFooter ? 0 : insets.bottom,
    left: 0,
    right: 0,
  };
  return (
    <SafeAreaInsetsContext.Provider value={rest}>
      <View style={{ flex: 1, paddingLeft: insets.left, paddingRight: insets.right }}>{children}</View>
    </SafeAreaInsetsContext.Provider>
  );
}
