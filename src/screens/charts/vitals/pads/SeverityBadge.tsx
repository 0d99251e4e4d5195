import { SEVERITY_COLORS, type VitalSeverity } from '@/api/charts/rules/vitalSigns';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

interface SeverityBadgeProps {
  severity?: VitalSeverity;
  /** In place of the severity's name. */
  label?: string;
  /** In place of the severity's color. */
  color?: string;
  outlined?: boolean;
}

/** Names how a value is graded. */
export function SeverityBadge({
  severity = 'normal',
  label = severity.toUpperCase(),
  color = SEVERITY_COLORS[severity],
  outlined,
}: SeverityBadgeProps) {
  const ink = useStatusInk(color);
  return (
    <Row
      padX={12}
      padY="xs"
      background={tint(color, '22')}
      border={outlined && ink}
      style={{ borderRadius: 99, alignSelf: 'center' }}
    >
      <Text size="label" weight="bold" color={ink}>
        {label}
      </Text>
    </Row>
  );
}
