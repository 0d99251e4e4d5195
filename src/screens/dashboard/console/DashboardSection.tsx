import { View } from 'react-native';

import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { useTextRoom } from '@/components/basics/useTextRoom';

interface DashboardSectionProps {
  /** The color of the line beside the section and of the badge. */
  accentColor: ColorValue;
  /** What the section is about, such as "Assigned Post"; shown in capitals. */
  label: string;
  /** The badge's text, such as the unit's status. */
  pillText?: string;
  title: string;
  subtitle?: string | null;
  actions?: { label: string; onPress: () => void }[];
}

/** The width of the longest word of a label. If the badge doesn't fit beside the label, it goes below. */
const LABEL_WIDTH = 90;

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
  const labelRoom = useTextRoom(LABEL_WIDTH);
  return (
    <Row gap={12} align="stretch">
      <View style={{ width: 3, borderRadius: 2, backgroundColor: rail }} />
      <Column fill gap="xs">
        <Row wrap gap="sm">
          <Text capitals size="note" weight="semiBold" color="textQuiet" style={labelRoom}>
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
              <Column key={action.label} style={{ flexGrow: 1 }}>
                <Button kind="secondary" {...action} />
              </Column>
            ))}
          </Row>
        )}
      </Column>
    </Row>
  );
}
