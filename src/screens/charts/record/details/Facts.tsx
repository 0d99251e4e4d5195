/*
 * Stacks labeled values as rows. `Facts` puts the dividers between its children, and `Fact` draws
 * one label with its value.
 */
import { Children, type ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';

/** Labeled values with hairlines between them. */
export function Facts({ children }: { children: ReactNode }) {
  // `toArray` drops null, undefined and booleans, so facts left out by a condition leave no stray
  // divider. Of a fact, null and a fact, two remain with one line between them. A fragment would
  // count as a single child.
  return Children.toArray(children).map((fact, index) => (
    <Column key={index}>
      {index > 0 && <Divider inset={0} />}
      {fact}
    </Column>
  ));
}

interface FactProps {
  label: string;
  value: string;
  color?: ColorValue;
  /** To be read at arm's length. */
  isLarge?: boolean;
}

/**
 * The automatic left margin keeps the value at the right edge even when it is too long and wraps
 * to a line below the label.
 */
export function Fact({ label, value, color = 'textPrimary', isLarge = false }: FactProps) {
  return (
    <Row accessible wrap justify="between" padY={9} style={{ columnGap: 16 }}>
      <Text color="textSecondary">{label}</Text>
      <Text
        shrink
        align="right"
        size={isLarge ? 'heading' : 'body'}
        weight={isLarge ? 'bold' : 'medium'}
        color={color}
        style={{ marginLeft: 'auto' }}
      >
        {value}
      </Text>
    </Row>
  );
}
