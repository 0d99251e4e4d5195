/*
 * Shows a number over its label in a Card that screen readers take as one element, read as "label:
 * value".
 */
import type { BoxProps } from './Box';
import { Card } from './Card';
import { Text } from './Text';
import type { ColorValue } from './useColor';

interface FigureCardProps extends Pick<BoxProps, 'border'> {
  label: string;
  value: number;
  color?: ColorValue;
}

/** A number above what it counts, large enough to be read at a glance. */
export function FigureCard({ label, value, color, border = true }: FigureCardProps) {
  // `border` needs its default: Card spreads its props over its own defaults, so an undefined one
  // would remove the frame.
  return (
    <Card
      accessible
      accessibilityLabel={`${label}: ${value}`}
      gap={2}
      border={border}
      style={{ flexGrow: 1 }}
    >
      <Text size="hero" weight="bold" color={color}>
        {value}
      </Text>
      <Text size="label" color="textSecondary" numberOfLines={2}>
        {label}
      </Text>
    </Card>
  );
}
