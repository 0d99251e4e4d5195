/*
 * Loads a call's log and lists its entries in a card, at first only the top few. The load also
 * drives the old-data line and the error with its retry, which can stand above entries that are
 * already there. Whether the list is cut is the card's only own state.
 */
import { useState } from 'react';

import { incidentLog, type IncidentLogEntry } from '@/api/crew/incident';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatTime24 } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { ErrorState } from '@/components/states/ErrorState';
import { OldDataLine } from '@/components/states/OldDataLine';

/**
 * Five entries show without a button; with six, the sixth is hidden behind "Show all (6)".
 */
const NEWEST = 5;

/** What has been done on the call, the newest first. */
export function IncidentHistory({ incidentId }: { incidentId: string }) {
  const { data: entries, failed, oldSince, refresh, isRefreshing } = useLoaded(incidentLog(incidentId));
  const [isWhole, setWhole] = useState(false);
  // This is 0 while nothing has loaded too, so the "No log entries yet." line also checks that
  // `entries` exists.
  const count = entries?.length ?? 0;
  // The entries are cut but not sorted here, so the order is the one `incidentLog` delivers. An
  // end of undefined makes `slice` return the whole list.
  return (
    <Card gap="md" background="card">
      <SectionTitle title="HISTORY" />
      <OldDataLine since={oldSince} />
      {failed && <ErrorState onRetry={refresh} retrying={isRefreshing} />}
      {entries && count === 0 && <Text color="textQuiet">No log entries yet.</Text>}
      {entries?.slice(0, isWhole ? undefined : NEWEST).map((entry) => (
        <Entry key={entry.id} entry={entry} />
      ))}
      {count > NEWEST && (
        <TextButton
          label={isWhole ? 'Show less' : `Show all (${count})`}
          onPress={() => setWhole(!isWhole)}
        />
      )}
    </Card>
  );
}

function Entry({ entry }: { entry: IncidentLogEntry }) {
  const { action, actionType, actorInitials, unitIdSearchable, loggedAt } = entry;
  // A field note is headed by its unit when it has one. Other entries, and notes without a unit,
  // show the initials, or "??" when those are empty.
  const isNote = actionType === 'field_note';
  return (
    <Column gap={2} style={isNote && { borderLeftWidth: 3, borderLeftColor: colors.hvBlue, paddingLeft: 10 }}>
      <Row justify="between" gap="sm">
        <Text size="note" weight="bold">
          {(isNote && unitIdSearchable) || actorInitials || '??'}
        </Text>
        <Text size="note" color="textQuiet">
          {formatTime24(loggedAt)}
        </Text>
      </Row>
      <Text>{action}</Text>
    </Column>
  );
}
