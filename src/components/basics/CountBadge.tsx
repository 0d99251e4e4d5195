import { Column } from './Box';
import { Text } from './Text';

const MOST = 99;

/** How many are new or unread; nothing when there are none. */
export function CountBadge({ count }: { count: number }) {
  if (count < 1) return null;
  return (
    <Column padX={6} center background="primary" style={{ minWidth: 22, minHeight: 22, borderRadius: 99 }}>
      <Text size="caption" weight="bold" color="primaryContrast">
        {count > MOST ? `${MOST}+` : count}
      </Text>
    </Column>
  );
}
