import { View } from 'react-native';

import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { useColor, type ColorValue } from '@/components/basics/useColor';

interface DashboardSectionProps {
  /** Of the rail beside it and of the badge. */
  accentColor: ColorValue;
  /** What it is to the crew; shown in capitals. */
  label: string;
  /** Where it stands. */
  pillText?: string;
  title: string;
  subtitle?: string | null;
  actions?: { label: string; onPress: () => void }[];
}

/** One thing that a crew has to do, and what they can do about it. */
export function DashboardSection({
  accentColor,
  label,
  pillText,
  title,
  subtitle,
  actions = [],
}: DashboardSectionProps) {
  const rail = useColor(accentColor);
  return (
    <Row gap={12} align="stretch">
      <View style={{ width: 3, borderRadius: 2, backgroundColor: rail }} />
      <Column fill gap="xs">
        <Row gap="sm">
          <Text fill capitals size="note" weight="semiBold" color="textQuiet">
            {label}
          </Text>
          {pillText && <Badge capitals label={pillText} tone={rail} />}
        </Row>
        <Text size="action" weight="bold">
          {title}
        </Text>
        {subtitle && <Text color="textSecondary">{subtitle}</Text>}
        {actions.length > 0 && (
          <Row wrap gap="sm" style={{ marginTop: 4 }}>
            {actions.map((action) => (
              <Button key={action.label} kind="secondary" {...action} />
            ))}
          </Row>
        )}
      </Column>
    </Row>
  );
}
