import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

import { radii, spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { useColor } from '../basics/useColor';

interface CardLineProps {
  isFirst: boolean;
  isLast: boolean;
  /** Of the line above it, for rows that begin with a picture. */
  inset?: number;
  /**
   * Of a card that is too long to be drawn in one go: no line above it, as high as the piece beside it, and the space
   * between the cards comes with it.
   */
  isPiece?: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A row of a long list that draws itself: those that follow each other look like one card. */
export function CardLine({ isFirst, isLast, inset, isPiece = false, style, children }: CardLineProps) {
  const top = isFirst ? radii.md : 0;
  const bottom = isLast ? radii.md : 0;
  const halfGap = isPiece ? spacing.md / 2 : 0;
  return (
    <Column
      background="surface"
      style={[
        {
          overflow: 'hidden',
          flexGrow: isPiece && !isLast ? 1 : undefined,
          marginTop: isFirst ? halfGap : 0,
          marginBottom: isLast ? halfGap : 0,
          borderColor: useColor('cardBorder'),
          borderLeftWidth: 1,
          borderRightWidth: 1,
          borderTopWidth: isFirst ? 1 : 0,
          borderBottomWidth: isLast ? 1 : 0,
          borderTopLeftRadius: top,
          borderTopRightRadius: top,
          borderBottomLeftRadius: bottom,
          borderBottomRightRadius: bottom,
        },
        style,
      ]}
    >
      {!isFirst && !isPiece && <Divider inset={inset} />}
      {children}
    </Column>
  );
}
