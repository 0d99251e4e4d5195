import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { SwitchTrack } from '@/components/fields/Switch';

interface NotifySupervisorsProps {
  value: boolean;
  onValueChange: (value: boolean) => void;
}

export function NotifySupervisors({ value, onValueChange }: NotifySupervisorsProps) {
  const color = value ? 'alert' : 'textSecondary';
  return (
    <Touchable
      accessibilityLabel="Notify Supervisors"
      accessibilityRole="switch"
      aria-checked={value}
      onPress={() => onValueChange(!value)}
    >
      <Row gap="sm">
        <Icon name={value ? 'megaphone' : 'megaphone-outline'} color={color} />
        <Text fill size="label" weight="medium" color={color}>
          Notify Supervisors
        </Text>
        <SwitchTrack on={value} color="alert" />
      </Row>
    </Touchable>
  );
}
