import { Children, type ReactNode } from 'react';

import { Column, Row } from './Box';

/** Two buttons side by side. Large text puts them below each other, the second one on top. */
export function ButtonPair({ children }: { children: ReactNode }) {
  return (
    <Row gap={12} align="stretch" style={{ flexWrap: 'wrap-reverse' }}>
      {Children.toArray(children).map((button, index) => (
        <Column key={index} style={{ flexGrow: 1, flexShrink: 1, minWidth: '28%' }}>
          {button}
        </Column>
      ))}
    </Row>
  );
}
