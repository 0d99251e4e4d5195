import type { ReactNode } from 'react';
import { View } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';

interface ClearOfSidesProps {
  /** What stands above and below keeps from the upper and the lower edge. */
  isUnderHeader?: boolean;
  isOverFooter?: boolean;
  children: ReactNode;
}

/** Keeps its children beside the camera of a phone held sideways. To them the sides are free. */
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
