import { shiftHistory } from '@/api/scheduling/reads';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Spinner } from '@/components/basics/Spinner';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';

import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { FailedPart } from '../states/FailedPart';
import { OldDataLine } from '../states/OldDataLine';

import { ActivityRow } from './ActivityRow';

/** What has happened to a shift and to the bids on it. `shiftId` is the shift's legacy id. */
export function ShiftActivityLog({ shiftId }: { shiftId: string }) {
  const { data: rows, failed, oldSince, isRefreshing, refresh } = useLoaded(shiftHistory(shiftId));
  const now = useServerNow();

  if (failed) {
    return <FailedPart message="Failed to load history" isRefreshing={isRefreshing} refresh={refresh} />;
  }
  if (!rows) {
    return (
      <Row gap="sm" padY="sm">
        <Spinner />
        <Text color="textQuiet">Loading history…</Text>
      </Row>
    );
  }
  if (rows.length === 0) return <Text color="textQuiet">No recorded activity for this shift yet.</Text>;
  return (
    <Column gap="sm">
      <SectionTitle
        icon="time-outline"
        title={`History (${rows.length})`}
        action={
          <IconButton
            icon="refresh"
            label="Refresh history"
            color={isRefreshing ? 'iconMuted' : 'iconPrimary'}
            disabled={isRefreshing}
            onPress={refresh}
          />
        }
      />
      <OldDataLine since={oldSince} />
      {rows.map((row, index) => (
        // Several entries may have the same time, so the key is their number. The newest comes first.
        <ActivityRow key={rows.length - index} row={row} now={now} />
      ))}
    </Column>
  );
}
