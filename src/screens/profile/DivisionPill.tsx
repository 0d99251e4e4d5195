import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';

interface DivisionPillProps {
  division: string;
  color?: ColorValue;
}

export function DivisionPill({ division, color = 'textPrimary' }: DivisionPillProps) {
  return (
    <Row padX={12} padY="xs" border={color} style={{ borderRadius: 99 }}>
      <Text shrink size="label" weight="semiBold" color={color}>
        {division}
      </Text>
    </Row>
  );
}
