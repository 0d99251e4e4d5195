/*
 * Shows one incident in full: its heading, details, assigned units, source and history, with a bar
 * for writing notes. The incident comes in as a row from the board, while the history is loaded
 * here and reloaded after a note is sent. Closing the incident first compares it with the board's
 * units and asks for confirmation if something speaks against it. Pressing an assigned unit hands
 * its id to the board.
 */
import { KeyboardAvoidingView, ScrollView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import {
  fetchIncidentHistory,
  type CadIncidentRow,
  type CadUnitRow,
  type IncidentLogRow,
} from '@/api/dispatch/board';
import { addDispatchNote } from '@/api/dispatch/boardWrites';
import { getIncidentStatusColor } from '@/api/dispatch/vocabulary';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, useStatusInk } from '@/components/basics/useColor';
import { NoteBar } from '@/components/forms/NoteBar';
import { useSending } from '@/components/forms/useSending';
import { useIsTight } from '@/components/basics/useTextRoom';
import { clearOf } from '@/components/screen/clearOf';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useBoard, useUnitNamed } from '@/contexts/dispatch/BoardProvider';
import { useBoardWrites } from '@/contexts/dispatch/useBoardWrites';
import { useDispatcher } from '@/contexts/dispatch/useDispatcher';
import { formatTime24 } from '@/lib/time/time24';
import { askFirst } from '@/services/ask';
import type { Read } from '@/services/data/reads';
import { colors, spacing } from '@/theme/tokens';

import { IncidentNumber } from './IncidentCard';
import { PartTitle } from './UnitActions';
import { UnitTag, useSentUnits } from './UnitTag';

/**
 * The id is part of the name, so that the histories of two incidents are kept apart. The filter
 * narrows the followed table to the log rows of this incident.
 */
const historyOf = (incidentId: string): Read<IncidentLogRow[]> => ({
  name: ['incident-history', incidentId],
  load: () => fetchIncidentHistory(incidentId),
  follows: [{ table: 'cad_incident_logs', filter: `incident_id=eq.${incidentId}` }],
});

interface IncidentDetailProps {
  /** The height that the header covers. */
  top: number;
  /**
   * The parent looks this row up, so a new status arrives as a prop: once it is 'Completed', the
   * close button goes away.
   */
  incident: CadIncidentRow;
  onOpenUnit: (unitId: string) => void;
}

/**
 * The note bar stands outside the scroll view, so it stays in sight while the history scrolls. Its
 * key and its draft key both carry the incident's id, which ties a half-written note to its
 * incident. A failed history gets its own button to load it again, and the remaining parts don't
 * depend on it.
 */
export function IncidentDetail({ top, incident, onOpenUnit }: IncidentDetailProps) {
  const insets = useSafeAreaInsets();
  const { initials } = useDispatcher();
  const history = useLoaded(historyOf(incident.id));
  const units = useSentUnits(incident);

  // The id comes from the note bar and is sent along as the id of the note.
  async function addNote(note: string, id: string) {
    await addDispatchNote({ id, incidentId: incident.id, note, initials });
    // Reached only if the write succeeded. If it fails, the error goes on to the note bar and the
    // history isn't reloaded.
    history.refresh();
  }

  return (
    <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={clearOf(top, 0)}
        contentContainerStyle={{ gap: spacing.md, padding: spacing.md, paddingTop: top }}
      >
        <Heading incident={incident} />
        {incident.details ? <Text>{incident.details}</Text> : null}
        <Column gap="sm">
          <PartTitle text="ASSIGNED UNITS" />
          {units.length === 0 && <Text color="textSecondary">None</Text>}
          <Row gap="sm" wrap>
            {units.map((callSign) => (
              <AssignedUnit key={callSign} callSign={callSign} incidentId={incident.id} onOpen={onOpenUnit} />
            ))}
          </Row>
        </Column>
        {incident.source ? (
          <Column gap="xs">
            <PartTitle text="SOURCE" />
            <Text>{incident.source}</Text>
          </Column>
        ) : null}
        {incident.status !== 'Completed' && <CloseButton incident={incident} />}
        <Column gap="md">
          <PartTitle text="HISTORY" />
          {history.data?.length === 0 && <Text color="textSecondary">No log entries yet.</Text>}
          {history.failed && (
            <Button
              kind="secondary"
              icon="refresh"
              label="Load the history again"
              onPress={history.refresh}
            />
          )}
          {history.data?.map((entry) => (
            <HistoryLine key={entry.id} entry={entry} />
          ))}
        </Column>
      </ScrollView>
      <Column
        background="surface"
        padX="md"
        style={{ paddingTop: spacing.sm, paddingBottom: insets.bottom + spacing.sm }}
      >
        <NoteBar
          key={incident.id}
          placeholder="Add notes..."
          sendLabel="Send note"
          draftKey={`incident-note:${incident.id}`}
          onSend={addNote}
        />
      </Column>
    </KeyboardAvoidingView>
  );
}

/**
 * The status is built once and stands below the location where room is tight, otherwise at the
 * right edge, as on the card.
 */
function Heading({ incident }: { incident: CadIncidentRow }) {
  const color = getIncidentStatusColor(incident.status ?? '');
  const isTight = useIsTight();
  const status = (
    <Text weight="bold" color={useStatusInk(color)}>
      {incident.status}
    </Text>
  );
  return (
    <Row gap={12} style={{ borderLeftWidth: 4, borderLeftColor: color, paddingLeft: 12 }}>
      <IncidentNumber incident={incident} />
      <Column fill gap={2}>
        <Text size="headline" weight="bold" heading={1} maxFontSizeMultiplier={1.3}>
          {incident.call_type?.toUpperCase() || '—'}
        </Text>
        <Text color="success">{incident.location || 'No location'}</Text>
        {isTight && status}
      </Column>
      {!isTight && status}
    </Row>
  );
}

interface AssignedUnitProps {
  callSign: string;
  incidentId: string;
  onOpen: (unitId: string) => void;
}

/**
 * The incident knows its units by call sign, but opening one takes an id, so the unit is looked up
 * here. If none is found, the tag still shows at full opacity and can't be pressed.
 */
function AssignedUnit({ callSign, incidentId, onOpen }: AssignedUnitProps) {
  const unit = useUnitNamed(callSign, incidentId);
  return (
    <Touchable
      disabled={!unit}
      disabledOpacity={1}
      onPress={() => unit && onOpen(unit.id)}
      style={{ maxWidth: '100%' }}
    >
      <UnitTag callSign={callSign} incidentId={incidentId} />
    </Touchable>
  );
}

/** Asks first if it may be too early. A closed incident can't be opened again, and a waiting patient would be forgotten. */
function CloseButton({ incident }: { incident: CadIncidentRow }) {
  const board = useBoard();
  const writes = useBoardWrites();
  const { isSending, run } = useSending();
  // Both ways of closing, with and without the question, go through `run`, so the button shows as
  // busy in either case.
  const close = () => run(() => writes.close(incident));

  function ask() {
    // Takes the units from the board at the moment of the press and not from the last render,
    // since a unit may have been sent or released in between.
    const doubt = doubtAbout(incident, board.current().units);
    // Without a doubt it closes at once, with no question.
    if (!doubt) return void close();
    askFirst(`Close #${incident.incident_num}?`, doubt, {
      yes: 'Close it',
      no: 'Keep open',
      isDestructive: true,
      then: close,
    });
  }
  return <Button isSmall icon="checkmark" label="CLOSE INCIDENT" busy={isSending} onPress={ask} />;
}

/** Why it may be too early to close the incident. */
function doubtAbout({ id, status }: CadIncidentRow, units: CadUnitRow[]): string | null {
  // A unit counts as working here if this incident is its active one, whatever its status says.
  const working = units.filter((unit) => unit.active_incident_id === id);
  if (working.length > 0) {
    // Gives one line for each unit. A unit "Medic 1" with the status "On Scene" reads "Medic 1 is
    // still on it: On Scene."
    return working.map((unit) => `${unit.unit_id_searchable} is still on it: ${unit.status}.`).join('\n');
  }
  // Reached only when no unit is on the incident. A pending one is then still waiting for help, so
  // it raises a doubt; with any other status, null lets it close without a question.
  return status === 'Pending' ? 'No unit is on it now.' : null;
}

/**
 * Notes from the field stand out in blue with a FIELD mark, and other entries keep the quiet
 * colors. An entry without initials shows "??" before its time.
 */
function HistoryLine({ entry }: { entry: IncidentLogRow }) {
  const isFromCrew = entry.action_type === 'field_note';
  // Read for every entry, because a hook can't depend on the entry's kind; a field note goes
  // without it.
  const border = useColor('cardBorder');
  return (
    <Row gap={12} align="stretch">
      <View style={{ width: 3, borderRadius: 2, backgroundColor: isFromCrew ? colors.hvBlue : border }} />
      <Column fill gap={2}>
        <Row gap="sm">
          {isFromCrew && (
            <Text size="note" weight="bold" color={colors.hvBlue}>
              FIELD
            </Text>
          )}
          <Text size="note" color="textQuiet">
            {`${entry.actor_initials || '??'}  ${formatTime24(entry.logged_at)}`}
          </Text>
        </Row>
        <Text color={isFromCrew ? colors.hvBlue : 'textSecondary'}>{entry.action}</Text>
      </Column>
    </Row>
  );
}
