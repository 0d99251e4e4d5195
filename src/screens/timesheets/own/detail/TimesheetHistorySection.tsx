/*
 * Loads the change log of one timesheet and shows it as cards, one for each group of fields
 * changed together. `groupChanges` forms the groups, `Change` draws the person, time and reason,
 * and `ChangedField` sets the old value beside the new one. While nothing is loaded a spinner
 * stands in, and a failure offers another try.
 */
import type { TimesheetHistoryEntry } from '@/api/timesheets/queries';
import { timesheetHistory } from '@/api/timesheets/reads';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatLogTimestamp24WithTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import { Block } from './Block';
import { actorLabel, fieldLabel, formatValue, groupChanges } from './changes';

interface TimesheetHistorySectionProps {
  timesheetId: string;
  /** The event's time zone. */
  zone: Zone;
}

/** Who changed what in a timesheet, when and why. Shows nothing if nobody has changed it. */
export function TimesheetHistorySection({ timesheetId, zone }: TimesheetHistorySectionProps) {
  const { data: rows, failed, refresh } = useLoaded(timesheetHistory(timesheetId));
  // Only a loaded, empty list hides the section. While `rows` is undefined the comparison is
  // false, so loading and failure stay visible.
  if (rows?.length === 0) return null;
  return (
    <Block label="History" icon="time-outline">
      {rows && groupChanges(rows).map((group) => <Change key={group[0]!.id} rows={group} zone={zone} />)}
      {!rows && !failed && <Spinner label="Loading the history" />}
      {failed && (
        <Row wrap gap="sm">
          <Text color="textSecondary">Could not load history.</Text>
          <TextButton label="Try again" onPress={refresh} />
        </Row>
      )}
    </Block>
  );
}

/**
 * Needs at least one row, which `groupChanges` guarantees, as it starts each group with a row.
 * Person, time and reason are taken from the first one: the grouping makes person and time equal
 * throughout, but a differing reason on a later row would not appear.
 */
function Change({ rows, zone }: { rows: readonly TimesheetHistoryEntry[]; zone: Zone }) {
  const { changedAt, reason } = rows[0]!;
  return (
    <Card>
      <Row wrap gap="xs" justify="between">
        <Text shrink size="label" weight="semiBold">
          {actorLabel(rows[0]!)}
        </Text>
        <Text size="caption" color="textQuiet">
          {formatLogTimestamp24WithTz(changedAt, zone)}
        </Text>
      </Row>
      {rows.map((row) => (
        <ChangedField key={row.id} row={row} zone={zone} />
      ))}
      {reason && (
        <Text size="label" color="textSecondary" style={{ fontStyle: 'italic' }}>
          {`"${reason}"`}
        </Text>
      )}
    </Card>
  );
}

function ChangedField({ row, zone }: { row: TimesheetHistoryEntry; zone: Zone }) {
  const label = fieldLabel(row.field);
  const before = formatValue(row.field, row.oldValue, zone);
  const after = formatValue(row.field, row.newValue, zone);
  // Read aloud as one phrase, with the new value first, such as "Status: Approved, before
  // Submitted". The strike-through and the arrow would carry no meaning for a listener.
  return (
    <Column accessible accessibilityLabel={`${label}: ${after}, before ${before}`}>
      <Text capitals size="tiny" weight="semiBold" color="textQuiet">
        {label}
      </Text>
      <Text size="label">
        <Text size="label" color="textQuiet" style={{ textDecorationLine: 'line-through' }}>
          {before}
        </Text>
        {`  →  ${after}`}
      </Text>
    </Column>
  );
}
