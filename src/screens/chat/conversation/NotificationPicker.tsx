import { ScrollView } from 'react-native';

import type { NotificationPref } from '../../../api/chat/types';
import { Column, Row } from '../../../components/basics/Box';
import { Button } from '../../../components/basics/Button';
import { Icon, type IconName } from '../../../components/basics/Icon';
import { Text } from '../../../components/basics/Text';
import { Touchable } from '../../../components/basics/Touchable';
import { useColor } from '../../../components/basics/useColor';
import { RisingSheet } from '../../../components/overlays/RisingSheet';
import { radii, spacing } from '../../../theme/tokens';

interface Option {
  pref: NotificationPref;
  icon: IconName;
  label: string;
  description: string;
}

const OPTIONS: Option[] = [
  {
    pref: 'default',
    icon: 'notifications-outline',
    label: 'Default Alerts',
    description: 'Messages from supervisors and moderators, replies to you, reactions, and @channel',
  },
  {
    pref: 'all',
    icon: 'notifications',
    label: 'All Messages',
    description: 'Get notified for every single message',
  },
  {
    pref: 'muted_8h',
    icon: 'notifications-off',
    label: 'Mute for 8 Hours',
    description: 'Silence all alerts temporarily',
  },
];

interface NotificationPickerProps {
  visible: boolean;
  chosen: NotificationPref;
  onChoose: (pref: NotificationPref) => void;
  onClose: () => void;
}

export function NotificationPicker({ visible, chosen, onChoose, onClose }: NotificationPickerProps) {
  return (
    <RisingSheet visible={visible} onClose={onClose}>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ padding: spacing.md, gap: spacing.md }}>
        <Column gap="xs">
          <Text size="heading" weight="bold" heading={1}>
            Notification Settings
          </Text>
          <Text color="textSecondary">Choose when to receive alerts for this chat</Text>
        </Column>
        <Column role="radiogroup" gap="sm">
          {OPTIONS.map((option) => (
            <OptionCard
              key={option.pref}
              {...option}
              isChosen={option.pref === chosen}
              onPress={() => onChoose(option.pref)}
            />
          ))}
        </Column>
        <Button kind="plain" label="Cancel" onPress={onClose} />
      </ScrollView>
    </RisingSheet>
  );
}

type OptionCardProps = Omit<Option, 'pref'> & { isChosen: boolean; onPress: () => void };

function OptionCard({ icon, label, description, isChosen, onPress }: OptionCardProps) {
  const borderColor = useColor(isChosen ? 'primary' : 'cardBorder');
  const backgroundColor = useColor('card');
  return (
    <Touchable
      accessibilityRole="radio"
      aria-checked={isChosen}
      onPress={onPress}
      style={{ borderWidth: 1, borderRadius: radii.md, borderColor, backgroundColor }}
    >
      <Row gap="md" pad="md">
        <Icon name={icon} size={24} color={isChosen ? 'primary' : 'iconSecondary'} />
        <Column fill gap={2}>
          <Text weight="semiBold">{label}</Text>
          <Text size="note" color="textSecondary">
            {description}
          </Text>
        </Column>
        {isChosen && <Icon name="checkmark" size={24} color="primary" />}
      </Row>
    </Touchable>
  );
}
