import { Column, type BoxProps } from '../basics/Box';
import { Card } from '../basics/Card';
import { Text } from '../basics/Text';

interface SectionCardProps extends BoxProps {
  title?: string;
  subtitle?: string;
}

/** Groups the fields of a form under a title. */
export function SectionCard({ title, subtitle, children, ...card }: SectionCardProps) {
  return (
    <Card pad="lg" gap="lg" {...card}>
      {(title || subtitle) && (
        <Column gap="xs">
          {title && (
            <Text size="heading" weight="bold" heading={2}>
              {title}
            </Text>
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
