import { Children, Fragment, isValidElement, type ReactNode } from 'react';

import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Card } from '../basics/Card';
import { Divider } from '../basics/Divider';
import { SectionTitle } from '../basics/SectionTitle';
import { Text } from '../basics/Text';

interface RowGroupProps {
  title?: string;
  /** A word of explanation under the rows. */
  note?: string;
  children: ReactNode;
}

/** Rows that belong together, with lines between them. */
export function RowGroup({ title, note, children }: RowGroupProps) {
  return (
    <Column gap="sm">
      {title && <SectionTitle title={title} />}
      <Card pad={0} gap={0} style={{ overflow: 'hidden' }}>
        {Children.toArray(children).map((row, index) => (
          // A row keeps its key, and with it its state, when others are added before it.
          <Fragment key={isValidElement(row) ? row.key : index}>
            {index > 0 && <Divider />}
            {row}
          </Fragment>
        ))}
      </Card>
      {note && (
        <Text size="note" color="textQuiet" style={{ paddingHorizontal: spacing.md, fontStyle: 'italic' }}>
          {note}
        </Text>
      )}
    </Column>
  );
}
