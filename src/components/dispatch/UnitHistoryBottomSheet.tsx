import { FlatList, KeyboardAvoidingView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import {
  appendUnitHistoryNote,
  fetchUnitHistoryLog,
  findUnitRowId,
  type UnitHistoryEntry,
} from '@/api/dispatch/unitHistory';
import { Badge } from '@/components/basics/Badge';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import { formatTimeWithSeconds24 } from '@/lib/time/time24';
import type { Read } from '@/services/data/reads';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { SheetModal } from '../overlays/SheetModal';
import { useWindowTop } from '../screen/useWindowTop';
import { EmptyState } from '../states/EmptyState';
import { ErrorState } from '../states/ErrorState';
import { LoadingState } from '../states/LoadingState';
import { OldDataLine } from '../states/OldDataLine';

import { entryLooks } from './historyLooks';
import { NoteBar } from '../forms/NoteBar';

interface UnitHistoryBottomSheetProps {
  visible: boolean;
  /** The unit's row id. */
  unitId?: string;
  /** The unit's legacy id, for callers who don't know the row id. */
  unitBubbleId?: string;
  /** The call sign. */
  unitLabel: string;
  eventId: string;
  /** Who writes notes here. */
  actorId: LegacyUserId;
  actorInitials: string;
  onClose: () => void;
}

const rowIdOf = (unitBubbleId: string): Read<string | null> => ({
  name: ['unit-row-id', unitBubbleId],
  load: () => findUnitRowId(unitBubbleId),
});

const historyOf = (unitId: string): Read<UnitHistoryEntry[]> => ({
  name: ['unit-history', unitId],
  load: () => fetchUnitHistoryLog(unitId),
  follows: [{ table: 'cad_unit_history_log', event: 'INSERT', filter: `unit_id=eq.${unitId}` }],
});

/** Everything that a unit did and was told, with room for notes. */
export function UnitHistoryBottomSheet({ visible, onClose, ...unit }: UnitHistoryBottomSheetProps) {
  return (
    <SheetModal visible={visible} onRequestClose={onClose} backgroundColor="background">
      {visible && <History onClose={onClose} {...unit} />}
    </SheetModal>
  );
}

function History({
  unitId: givenId,
  unitBubbleId,
  unitLabel,
  eventId,
  actorId,
  actorInitials,
  onClose,
}: Omit<UnitHistoryBottomSheetProps, 'visible'>) {
  const insets = useSafeAreaInsets();
  const { frame, measure, top } = useWindowTop();
  const found = useLoaded(!givenId && unitBubbleId ? rowIdOf(unitBubbleId) : null);
  const unitId = givenId ?? found.data;
  const history = useLoaded(unitId ? historyOf(unitId) : null);
  const source = unitId ? history : found;

  async function addNote(body: string, id: string) {
    if (!unitId) return;
    await appendUnitHistoryNote({ id, unitId, eventId, body, actorId, actorInitials });
    history.refresh();
  }

  return (
    <Column ref={frame} fill background="background" onLayout={measure}>
      <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={top} style={{ flex: 1 }}>
        <Row gap="sm" padX="md" style={{ paddingTop: insets.top + spacing.sm }}>
          <Column fill>
            <Text size="title" weight="bold" heading={1}>
              Unit History
            </Text>
            <Text color="textSecondary">{unitLabel}</Text>
          </Column>
          <IconButton icon="close" label="Close" onPress={onClose} />
        </Row>
        <OldDataLine since={history.oldSince} />
        <FlatList
          data={history.data}
          keyExtractor={({ id }) => id}
          renderItem={({ item }) => <HistoryRow entry={item} />}
          ListEmptyComponent={
            source.failed || found.data === null ? (
              <ErrorState onRetry={source.refresh} retrying={source.isRefreshing} />
            ) : history.data ? (
              <EmptyState icon="time-outline" title="No history yet" />
            ) : (
              <LoadingState />
            )
          }
          contentContainerStyle={{ flexGrow: 1, padding: spacing.md, gap: spacing.md }}
        />
        <Column padX="md" style={{ paddingTop: spacing.sm, paddingBottom: insets.bottom + spacing.sm }}>
          <NoteBar
            placeholder="Add note..."
            sendLabel="Send note"
            draftKey={`unit-note:${givenId ?? unitBubbleId}`}
            disabled={!unitId}
            onSend={addNote}
          />
        </Column>
      </KeyboardAvoidingView>
    </Column>
  );
}

function HistoryRow({ entry }: { entry: UnitHistoryEntry }) {
  const { label, color } = entryLooks(entry.entry_type);
  const initials = entry.actor_initials === 'SYS' ? null : entry.actor_initials;
  return (
    <Column gap="xs">
      <Row gap="sm" align="start">
        <Badge capitals label={label} tone={color} />
        <Text fill>{entry.body}</Text>
      </Row>
      <Text size="note" color="textQuiet">
        {formatTimeWithSeconds24(entry.logged_at)}
        {initials ? <Text size="note" weight="bold" color="textQuiet">{` [${initials}]`}</Text> : null}
      </Text>
    </Column>
  );
}
