import { Column, type BoxProps } from '../basics/Box';
import { Card } from '../basics/Card';
import { Text } from '../basics/Text';
import { WholeWords } from '../basics/WholeWords';

interface SectionCardProps extends BoxProps {
  title?: string;
  subtitle?: string;
}

/** A card for what belongs together, usually under a title. */
export function SectionCard({ title, subtitle, children, ...card }: SectionCardProps) {
  return (
    <Card pad="lg" gap="lg" {...card}>
      {(title || subtitle) && (
        <Column gap="xs">
          {title && (
            <WholeWords size="heading" weight="bold" heading={2}>
              {title}
            </WholeWords>
          )}
          {subtitle && (
            <Text size="note" color="textMuted">
              {subtitle}
            </Text>
          )}
        </Column>
      )}
      {children}
    </Card>
  );
}
