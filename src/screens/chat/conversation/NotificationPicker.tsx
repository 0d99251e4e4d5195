import { ScrollView } from 'react-native';

import type { NotificationPref } from '@/api/chat/types';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import type { IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { spacing } from '@/theme/tokens';

interface Option {
  pref: NotificationPref;
  icon: IconName;
  title: string;
  hint: string;
}

const OPTIONS: Option[] = [
  {
    pref: 'default',
    icon: 'notifications-outline',
    title: 'Default Alerts',
    hint: 'Messages from supervisors and moderators, replies to you, reactions, and @channel',
  },
  {
    pref: 'all',
    icon: 'notifications',
    title: 'All Messages',
    hint: 'Get notified for every single message',
  },
  {
    pref: 'muted_8h',
    icon: 'notifications-off',
    title: 'Mute for 8 Hours',
    hint: 'Silence all alerts temporarily',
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
          {OPTIONS.map(({ pref, ...card }) => (
            <ChoiceCard
              key={pref}
              {...card}
              color="primary"
              background="card"
              isChosen={pref === chosen}
              onPress={() => onChoose(pref)}
            />
          ))}
        </Column>
        <Button kind="plain" label="Cancel" onPress={onClose} />
      </ScrollView>
    </RisingSheet>
  );
}
