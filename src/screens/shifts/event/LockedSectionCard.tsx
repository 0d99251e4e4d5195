import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';

interface LockedSectionCardProps {
  icon: IconName;
  label: string;
  subtitle?: string;
}

/** Stands for a part of the page that opens in a later phase of the shift. */
export function LockedSectionCard({ icon, label, subtitle = 'Check in to unlock' }: LockedSectionCardProps) {
  return (
    <Card isRow gap={12}>
      <Column center radius="sm" background="inputBackground" style={{ width: 40, height: 40 }}>
        <Icon name={icon} size={22} color="textQuiet" />
      </Column>
      <Column fill>
        <Text weight="semiBold" color="textQuiet">
          {label}
        </Text>
        <Text size="note" color="textQuiet">
          {subtitle}
        </Text>
      </Column>
      <Icon name="lock-closed" color="textQuiet" />
    </Card>
  );
}
