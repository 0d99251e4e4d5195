import { memo } from 'react';
import { useWindowDimensions } from 'react-native';

import type { EventActivityAck, EventActivityEntry } from '@/api/dispatch/activityLog';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { formatTimeWithSeconds24 } from '@/lib/time/time24';

import { namesOf } from './activityDays';

interface ActivityEntryRowProps {
  entry: EventActivityEntry;
  acks: readonly EventActivityAck[];
  isAcknowledged: boolean;
  onToggle: (entry: EventActivityEntry) => void;
}

export const ActivityEntryRow = memo(function ActivityEntryRow({
  entry,
  acks,
  isAcknowledged,
  onToggle,
}: ActivityEntryRowProps) {
  const initials = entry.actor_initials ?? '';
  const said = [`[${initials}]`, entry.actor_name, formatTimeWithSeconds24(entry.logged_at)];
  return (
    <Column
      gap="sm"
      pad={12}
      background="card"
      radius="sm"
      style={{ borderLeftWidth: 4, borderLeftColor: getBorderColor(entry) }}
    >
      <Text>{entry.body}</Text>
      <Row gap="sm">
        <Initials text={initials} />
        <Text shrink size="note" color="textQuiet">
          {said.filter(Boolean).join(' · ')}
        </Text>
      </Row>
      {entry.source !== 'system' && (
        <Column>
          {acks.length > 0 && (
            <IconText icon="checkmark-circle" iconColor="success" size="note" color="textSecondary">
              {`Acknowledged by ${namesOf(acks)}`}
            </IconText>
          )}
          <Row>
            <Touchable onPress={() => onToggle(entry)}>
              <Row gap={6}>
                {isAcknowledged && <Icon name="checkmark" size={18} color="success" />}
                <Text
                  weight={isAcknowledged ? 'bold' : 'medium'}
                  color={isAcknowledged ? 'success' : 'textQuiet'}
                >
                  {isAcknowledged ? 'Acknowledged' : 'Acknowledge'}
                </Text>
              </Row>
            </Touchable>
          </Row>
        </Column>
      )}
    </Column>
  );
});

function getBorderColor({ source, source_type: type }: EventActivityEntry): string {
  if (source === 'system') return '#555';
  return type === 'field_ops' ? '#8B6914' : '#F5A623';
}

function Initials({ text }: { text: string }) {
  const size = 26 * Math.min(useWindowDimensions().fontScale, 1.5);
  return (
    <Disc size={size} background="surface" border aria-hidden>
      <Text size="tiny" weight="bold" maxFontSizeMultiplier={1.5}>
        {text}
      </Text>
    </Disc>
  );
}
