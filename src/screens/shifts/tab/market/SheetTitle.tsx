/*
 * Lays out the head of a sheet in one row: an optional element, the title with an optional
 * subtitle, and a close button. The title is marked as a level 1 heading for screen readers.
 */
import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';

interface SheetTitleProps {
  title: string;
  /**
   * Null, undefined and an empty string all leave the line out.
   */
  subtitle?: string | null;
  /** Before the title. */
  left?: ReactNode;
  /**
   * Only reports the press. The owner of the sheet has to close it.
   */
  onClose: () => void;
}

/** At the top of a sheet about a shift. */
export function SheetTitle({ title, subtitle, left, onClose }: SheetTitleProps) {
  return (
    <Row gap={12}>
      {left}
      <Column fill gap={2}>
        <Text size="title" weight="bold" numberOfLines={2} heading={1}>
          {title}
        </Text>
        {subtitle ? (
          <Text color="textSecondary" numberOfLines={1}>
            {subtitle}
          </Text>
        ) : null}
      </Column>
      <IconButton icon="close" label="Close" onPress={onClose} />
    </Row>
  );
}
