import { ScrollView } from 'react-native';

import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { Divider } from '../basics/Divider';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { RisingSheet } from '../overlays/RisingSheet';

import { actionRowsFor, type ActionRow } from './actions/actionRows';
import { QuickReactions } from './actions/QuickReactions';
import type { MessageActionsProps } from './types';

/**
 * The sheet that a long press on a message opens, with what the user can do with the message. It stays open until the screen
 * closes it.
 */
export function MessageActions({ message, ...actions }: MessageActionsProps) {
  const { onClose, onReact } = actions;
  return (
    <RisingSheet visible={message !== null} onClose={onClose}>
      {message && (
        <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ paddingBottom: spacing.md }}>
          <Column gap={2} padX="md" style={{ paddingBottom: spacing.md }}>
            <Text size="note" weight="semiBold" color="textMuted" numberOfLines={1}>
              {message.senderName}
            </Text>
            <Text numberOfLines={2}>{message.text}</Text>
          </Column>
          <QuickReactions onReact={(emoji) => onReact(message, emoji)} />
          <Column padY="sm">
            {actionRowsFor(message, actions).map((row) => (
              <Action key={row.label} {...row} onPress={() => row.onPress(message)} />
            ))}
          </Column>
          <Divider inset={0} />
          <Button kind="plain" label="Cancel" onPress={onClose} />
        </ScrollView>
      )}
    </RisingSheet>
  );
}

function Action({
  label,
  icon,
  isDestructive,
  onPress,
}: Omit<ActionRow, 'onPress'> & { onPress: () => void }) {
  return (
    <Touchable onPress={onPress} style={{ minHeight: 52 }}>
      <Row gap="md" padX="md">
        <Icon name={icon} size={24} color={isDestructive ? 'destructive' : 'iconPrimary'} />
        <Text fill size="action" color={isDestructive ? 'destructive' : 'textPrimary'}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
