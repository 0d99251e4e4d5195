import type { ReactNode } from 'react';

import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';

const POSITIVE = '#22c55e';
const NEGATIVE = '#ef4444';

interface AuthRowProps {
  label: string;
  value: string;
  /** Whether the value allows something or forbids it. Left out if it does neither. */
  positive?: boolean;
}

/** One line about a guardian's consent. */
export function AuthRow({ label, value, positive }: AuthRowProps) {
  const ink = useStatusInk(positive ? POSITIVE : NEGATIVE);
  return (
    <Row accessible wrap justify="between" style={{ columnGap: 16, rowGap: 2 }}>
      <Text color="textSecondary">{label}</Text>
      <Text shrink size="action" weight="bold" color={positive === undefined ? 'textPrimary' : ink}>
        {value}
      </Text>
    </Row>
  );
}

export function AuthRows({ children }: { children: ReactNode }) {
  return <Card gap={12}>{children}</Card>;
}
