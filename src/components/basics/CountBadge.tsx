import { Column } from './Box';
import { Text } from './Text';

interface CountBadgeProps {
  count: number;
  /** A higher count shows as this number and a plus, such as "99+". */
  most?: number;
}

/** How many there are, such as unread messages; nothing when there are none. */
export function CountBadge({ count, most = 99 }: CountBadgeProps) {
  if (count < 1) return null;
  return (
    <Column padX={6} center background="primary" style={{ minWidth: 22, minHeight: 22, borderRadius: 99 }}>
      <Text size="caption" weight="bold" color="primaryContrast">
        {count > most ? `${most}+` : count}
      </Text>
    </Column>
  );
}
