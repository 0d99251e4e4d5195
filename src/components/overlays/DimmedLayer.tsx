import type { ReactNode } from 'react';

import type { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';

interface DimmedLayerProps {
  /** Called for a tap that nothing on the layer takes. */
  onPress?: () => void;
  /** The space that stays free around the card. */
  pad: keyof typeof spacing;
  children: ReactNode;
}

/**
 * Dims the screen behind a card in its middle. The layer can't have the focus, so people who use a keyboard begin in the
 * card.
 */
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

/** Properties for a card on a `DimmedLayer`. They keep taps on the card from reaching the layer. */
export const keepsTaps = { onStartShouldSetResponder: () => true };
