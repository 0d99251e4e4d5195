import { StyleSheet } from 'react-native';

import { formatDuration } from '@/api/timesheets/duration';
import type { Timesheet, TimesheetType } from '@/api/timesheets/timesheet';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { EntryIcon } from './EntryIcon';
import { entryDay, entryHint, entryNotes, entryTimes, entryTitle } from './entryTexts';
import { FlagChips, StatusBadge } from './StatusBadge';

interface EntryCardProps {
  entry: Timesheet;
  /** Without it, the card can't be pressed. */
  onPress?: () => void;
  /** For lists that put a frame around their rows themselves. */
  flat?: boolean;
}

/** One entry of somebody's worked time. */
export function EntryCard({ entry, onPress, flat = false }: EntryCardProps) {
  const content = <Content entry={entry} flat={flat} />;
  if (!onPress) return content;
  return (
    <Touchable
      accessibilityLabel={`View ${entryTitle(entry)} timesheet`}
      accessibilityHint={entryHint(entry)}
      onPress={onPress}
    >
      {content}
    </Touchable>
  );
}

function Content({ entry, flat }: { entry: Timesheet; flat: boolean }) {
  const isOverride = entry.flags.includes('admin_override');
  const frame = { background: 'card', border: isOverride ? colors.destructive : true, radius: 'md' } as const;
  return (
    <Column {...(!flat && frame)}>
      <Row gap={12} pad={12} align="start">
        <EntryIcon entry={entry} />
        <Facts entry={entry} />
        <Column gap="xs" align="end" style={{ flexShrink: 1 }}>
          <Text weight="bold">{formatDuration(entry.durationSeconds)}</Text>
          <StatusBadge status={entry.status} />
          <FlagChips flags={entry.flags} />
        </Column>
      </Row>
      <EntryNotes type={entry.type} text={entryNotes(entry)} />
    </Column>
  );
}

function Facts({ entry }: { entry: Timesheet }) {
  const place = [entry.eventName, entry.venueName].filter(Boolean).join(' · ');
  return (
    <Column fill gap={2}>
      <Text weight="semiBold" numberOfLines={2}>
        {entryTitle(entry)}
      </Text>
      {entry.type === 'shift' && place !== '' && (
        <Text size="note" color="textSecondary" numberOfLines={2}>
          {place}
        </Text>
      )}
      {entry.timeStart !== '' && (
        <Text size="note" color="textQuiet">
          {`${entryDay(entry)} · ${entryTimes(entry)}`}
        </Text>
      )}
    </Column>
  );
}

const NOTE_ICONS = {
  call: { name: 'sparkles', color: colors.hvRed },
  admin: { name: 'document-text-outline', color: colors.hvRed },
  shift: { name: 'information-circle', color: 'alert' },
} as const;

/** The notes at the foot of an entry's card. */
export function EntryNotes({ type, text }: { type: TimesheetType; text: string | null | undefined }) {
  const borderTopColor = useColor('divider');
  if (!text) return null;
  return (
    <Row
      gap="sm"
      padX={12}
      padY="sm"
      align="start"
      style={{ borderTopWidth: StyleSheet.hairlineWidth, borderTopColor }}
    >
      <Icon {...NOTE_ICONS[type]} size={16} />
      <Text fill size="note" color="textSecondary" numberOfLines={3}>
        {text}
      </Text>
    </Row>
  );
}
