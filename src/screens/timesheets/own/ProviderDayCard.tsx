/*
 * Draws one day of entries: a header for the day, then a card for each entry with its title,
 * status, times and duration. Each entry is checked against the server's time to find whether its
 * end is overdue. That result decides the status shown and whether the strip for entering the
 * off-time appears. Presses go up to the parent with the entry they belong to.
 */
import { formatDuration } from '@/api/timesheets/duration';
import { isEndOverdue, lacksEnd } from '@/api/timesheets/missingEnd';
import type { Timesheet, TimesheetDayGroup } from '@/api/timesheets/timesheet';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ColorValue } from '@/components/basics/useColor';
import { adminIconOf } from '@/components/timesheets/adminLooks';
import { DayHeader } from '@/components/timesheets/DayHeader';
import { EntryNotes } from '@/components/timesheets/EntryCard';
import { StatusBadge } from '@/components/timesheets/StatusBadge';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { entryHint } from '@/components/timesheets/entryTexts';
import { useServerNow } from '@/contexts/data/useServerNow';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { timesInList, titleOf } from './ownEntries';

interface ProviderDayCardProps extends Pick<TimesheetDayGroup, 'displayDate' | 'totalSeconds' | 'entries'> {
  /**
   * Takes the entry, so the parent can hand the same two functions to every day; ProviderDayCard
   * binds them to one entry for each row.
   */
  onEntryPress: (entry: Timesheet) => void;
  onMissedCheckoutPress: (entry: Timesheet) => void;
}

/** A day of somebody's own hours. */
export function ProviderDayCard({
  entries,
  onEntryPress,
  onMissedCheckoutPress,
  ...day
}: ProviderDayCardProps) {
  return (
    <Column gap="sm">
      <DayHeader {...day} />
      {entries.map((entry) => (
        <EntryOfDay
          key={entry.id}
          entry={entry}
          onPress={() => onEntryPress(entry)}
          onMissedCheckoutPress={() => onMissedCheckoutPress(entry)}
        />
      ))}
    </Column>
  );
}

interface EntryOfDayProps {
  entry: Timesheet;
  onPress: () => void;
  onMissedCheckoutPress: () => void;
}

function EntryOfDay({ entry, onPress, onMissedCheckoutPress }: EntryOfDayProps) {
  // The hook runs for each entry, finished or not, since hooks can't be called conditionally;
  // lacksEnd tells it whether this entry is still without an end.
  const isOverdue = isEndOverdue(entry, useServerNow(lacksEnd(entry)));
  // An overdue entry reads as In Progress whatever its stored status is. The badge and the
  // accessibility hint both get this same value.
  const status = isOverdue ? 'In Progress' : entry.status;
  // The strip sits below the pressable area, not inside it, so that a press on it calls
  // onMissedCheckoutPress and not onPress. The hidden overflow cuts its tinted background to the
  // rounded corners.
  return (
    <Column background="surface" border radius="md" style={{ overflow: 'hidden' }}>
      <Touchable
        accessibilityLabel={`View ${titleOf(entry)} timesheet entry`}
        accessibilityHint={entryHint(entry, status)}
        onPress={onPress}
      >
        <Row gap="sm" pad={12}>
          <Facts entry={entry} status={status} />
          <Icon name="chevron-forward" color="iconSecondary" />
        </Row>
      </Touchable>
      {/* The notes of a shift are meant for its reviewer, so they don't show here. */}
      {entry.type !== 'shift' && <EntryNotes type={entry.type} text={entry.notes} />}
      {isOverdue && <OffTimeStrip onPress={onMissedCheckoutPress} />}
    </Column>
  );
}

/**
 * The venue shows for shifts only. The duration is compared with 0 because a bare 0 before &&
 * would itself be rendered; an entry without counted time thus has no duration line.
 */
function Facts({ entry, status }: { entry: Timesheet; status: string }) {
  const { type, venueName, durationSeconds } = entry;
  const titleRoom = useTextRoom(130);
  return (
    <Column fill gap="xs">
      <Row wrap gap="sm" align="start">
        <Text size="action" weight="semiBold" numberOfLines={2} style={titleRoom}>
          {titleOf(entry)}
        </Text>
        <StatusBadge status={status} />
      </Row>
      {type === 'shift' && venueName && <Fact icon="location-outline" text={venueName} lines={2} />}
      <Fact
        icon={iconOf(entry)}
        color={type === 'admin' ? colors.hvRed : undefined}
        text={timesInList(entry)}
      />
      {durationSeconds > 0 && <Text weight="bold">{formatDuration(durationSeconds)}</Text>}
    </Column>
  );
}

function iconOf(entry: Timesheet): IconName {
  if (entry.type === 'admin') return adminIconOf(entry);
  return entry.type === 'call' ? 'call-outline' : 'time-outline';
}

interface FactProps {
  icon: IconName;
  color?: ColorValue;
  text: string;
  lines?: number;
}

/**
 * The default color also applies when color is passed as undefined, which Facts does for the times
 * of entries other than admin ones.
 */
const Fact = ({ icon, color = 'iconSecondary', text, lines }: FactProps) => (
  <IconText icon={icon} iconColor={color} size="label" color="textSecondary" numberOfLines={lines}>
    {text}
  </IconText>
);

const OffTimeStrip = ({ onPress }: { onPress: () => void }) => (
  <Touchable onPress={onPress} style={{ backgroundColor: tint(colors.hvRed, '22') }}>
    <Row gap="sm" padX={12} padY="sm">
      <Icon name="warning" color={colors.hvRed} />
      <Text fill size="label" weight="semiBold">
        Enter actual off-time
      </Text>
      <Icon name="chevron-forward" color="iconSecondary" />
    </Row>
  </Touchable>
);
