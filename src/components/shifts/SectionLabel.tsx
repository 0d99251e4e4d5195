/*
 * Draws the title above a group of rows as a small, quiet caption in capitals, marked as a
 * second-level heading.
 */
import { spacing } from '@/theme/tokens';

import { Text } from '../basics/Text';

/** Above a group of rows. */
export function SectionLabel({ title }: { title: string }) {
  return (
    <Text
      capitals
      size="caption"
      weight="semiBold"
      color="textQuiet"
      heading={2}
      style={{ letterSpacing: 1, marginTop: spacing.sm, marginBottom: spacing.sm }}
    >
      {title}
    </Text>
  );
}
