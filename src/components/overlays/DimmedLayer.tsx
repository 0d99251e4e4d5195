import type { ReactNode } from 'react';

import type { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';

interface DimmedLayerProps {
  /** A tap that nothing on the layer takes. */
  onPress?: () => void;
  /** What stays free around the card. */
  pad: keyof typeof spacing;
  children: ReactNode;
}

/** Dims the screen behind a card in its middle. It can't have the focus, so keyboards begin in the card. */
export function DimmedLayer({ onPress, pad, children }: DimmedLayerProps) {
  return (
    <Column
      testID="dimmed-layer"
      fill
      center
      pad={pad}
      style={{ backgroundColor: 'rgba(0, 0, 0, 0.7)' }}
      onStartShouldSetResponder={() => true}
      onResponderRelease={onPress}
      onAccessibilityEscape={onPress}
    >
      {children}
    </Column>
  );
}

/** For a card that keeps the taps on it from the layer. */
export const keepsTaps = { onStartShouldSetResponder: () => true };
