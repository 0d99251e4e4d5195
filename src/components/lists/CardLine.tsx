import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

import { radii, spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { useColor } from '../basics/useColor';

interface CardLineProps {
  isFirst: boolean;
  isLast: boolean;
  /** How far the line above the row is indented, for rows that begin with a picture. */
  inset?: number;
  /**
   * The row is a piece of a card that is too long to be drawn at once. It has no line above it, is as high as the piece
   * beside it, and brings the space between the cards along.
   */
  isPiece?: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** One row of a long list. Rows that follow each other look like one card. */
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
