import type { ReactNode } from 'react';

import { radii } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Divider } from '../basics/Divider';

interface CardLineProps {
  isFirst: boolean;
  isLast: boolean;
  /** Of the line above it, for rows that begin with a picture. */
  inset?: number;
  children: ReactNode;
}

/** A row of a long list that draws itself: those that follow each other look like one card. */
export function CardLine({ isFirst, isLast, inset, children }: CardLineProps) {
  const top = isFirst ? radii.md : 0;
  const bottom = isLast ? radii.md : 0;
  return (
    <Column
      background="surface"
      style={{
        overflow: 'hidden',
        borderTopLeftRadius: top,
        borderTopRightRadius: top,
        borderBottomLeftRadius: bottom,
        borderBottomRightRadius: bottom,
      }}
    >
      {!isFirst && <Divider inset={inset} />}
      {children}
    </Column>
  );
}
