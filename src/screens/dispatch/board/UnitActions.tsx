import { useState, type ReactNode } from 'react';
import { FlatList } from 'react-native';

import type { CadIncidentRow, CadUnitRow } from '@/api/dispatch/board';
import {
  CALL_STATUSES,
  getIncidentStatusColor,
  getIncidentStatusTextColor,
  getUnitStatusColor,
  getUnitStatusTextColor,
} from '@/api/dispatch/vocabulary';
import { Column } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { StatusChip } from '@/components/dispatch/StatusChip';
import { SHOWS_SCROLL_BAR } from '@/components/lists/scrollBar';
import { Strip } from '@/components/lists/Strip';
import { useBoard, useIsSaving, useOnBoard } from '@/contexts/dispatch/BoardProvider';
import { useBoardWrites } from '@/contexts/dispatch/useBoardWrites';
import { askFirst } from '@/services/ask';
import { colors, spacing } from '@/theme/tokens';

import { ActionButton } from './ActionButton';
import { LOGGED_OFF, withoutOOS } from './unitSections';
import { actionsFor, isResting, isWithPatient } from './unitState';

interface UnitActionsProps {
  unit: CadUnitRow;
  /** The incident that is open behind the unit's card. */
  openIncident: CadIncidentRow | null;
  /** Closes the unit's card, as most actions complete what it was opened for. */
  onDone: () => void;
}

/** What can be done with a unit as it is now. */
export function UnitActions({ unit, openIncident, onDone }: UnitActionsProps) {
  const writes = useBoardWrites();
  const board = useBoard();
  const offer = actionsFor(unit);
  if (isResting(unit)) {
    return <Text color="textSecondary">On standby until someone from the tent goes out.</Text>;
  }

  function setStatus(status: string) {
    void writes.setStatus(unit, status);
    onDone();
  }
  /** Asks before a unit leaves an open call where it is with a patient, who might be left alone. */
  function askToLeave(yes: string, then: () => void) {
    const left = board.current().incidents.find(({ id }) => id === unit.active_incident_id);
    if (!isWithPatient(unit.status) || left?.status === 'Completed') return then();
    const title = left ? `#${left.incident_num} ${left.call_type ?? ''}`.trim() : 'its call';
    askFirst(`Take ${unit.unit_id_searchable} off ${title}?`, `It is with a patient there: ${unit.status}.`, {
      yes,
      no: 'Keep there',
      isDestructive: true,
      then,
    });
  }
  const askToSend = (incident: CadIncidentRow) =>
    askToLeave(`Send to #${incident.incident_num}`, () => {
      void writes.assign(unit, incident);
      onDone();
    });
  function unassign() {
    void writes.unassign(unit);
    onDone();
  }
  const statusButton = (status: string) => ({
    color: getUnitStatusColor(status),
    textColor: getUnitStatusTextColor(status),
    onPress: () => setStatus(status),
  });

  return (
    <Column gap="md">
      <PartTitle text="ACTIONS" />
      {offer.activates && (
        <ActionButton label="Activate for Start of Shift" icon="power" {...statusButton('Start of Shift')} />
      )}
      {offer.goesAvailable && (
        <ActionButton label="Go Available" icon="checkmark" {...statusButton('Available')} />
      )}
      {offer.steps && (
        <WorkingStatuses unit={unit} onChoose={(status) => void writes.setStatus(unit, status)} />
      )}
      {offer.clears && <ClearButton onPress={() => askToLeave('Clear Unit', unassign)} />}
      {offer.assigns && <Calls unit={unit} onChoose={askToSend} />}
      {offer.goesOut && (
        <ChipRow title="PLACE OOS">
          {offer.goesOut.map((reason) => (
            <StatusChip
              key={reason}
              label={withoutOOS(reason)}
              {...statusButton(reason)}
              onPress={() => askToLeave('Place OOS', () => setStatus(reason))}
            />
          ))}
        </ChipRow>
      )}
      {offer.goesToMeal && (
        <ActionButton label="Send to Meal" icon="restaurant-outline" {...statusButton('OOS - Meal Break')} />
      )}
      {offer.logsOff && (
        <>
          <Divider inset={0} />
          <ActionButton label="Log Unit Off" icon="log-out-outline" {...statusButton(LOGGED_OFF)} />
        </>
      )}
      {openIncident && openIncident.status !== 'Completed' && (
        <>
          <Divider inset={0} />
          {unit.active_incident_id === openIncident.id ? (
            <ActionButton
              label={`Unassign from #${openIncident.incident_num}`}
              icon="remove-circle-outline"
              color={colors.hvBlue}
              onPress={() => askToLeave('Unassign', unassign)}
            />
          ) : (
            <ActionButton
              label={`Assign to CAD #${openIncident.incident_num}`}
              icon="add-circle-outline"
              color={colors.hvBlue}
              onPress={() => askToSend(openIncident)}
            />
          )}
        </>
      )}
    </Column>
  );
}

function ClearButton({ onPress }: { onPress: () => void }) {
  return <ActionButton label="Clear Unit" icon="close" color={useColor('destructive')} onPress={onPress} />;
}

function WorkingStatuses({ unit, onChoose }: { unit: CadUnitRow; onChoose: (status: string) => void }) {
  const isSaving = useIsSaving(unit);
  return (
    <ChipRow title="UPDATE STATUS">
      {CALL_STATUSES.map((status) => (
        <StatusChip
          key={status}
          label={status.replace(/^Ext /, '')}
          accessibilityLabel={status}
          color={getUnitStatusColor(status)}
          textColor={getUnitStatusTextColor(status)}
          disabled={isSaving || status === unit.status}
          onPress={() => onChoose(status)}
        />
      ))}
    </ChipRow>
  );
}

interface CallsProps {
  unit: CadUnitRow;
  onChoose: (incident: CadIncidentRow) => void;
}

function Calls({ unit, onChoose }: CallsProps) {
  const all = useOnBoard((state) => state.incidents);
  const incidents = all.filter(({ id }) => id !== unit.active_incident_id);
  /** The ids of the calls. They keep their places while the card is open: a tap sends the unit at once. */
  const [places, setPlaces] = useState<readonly string[]>([]);
  const added = incidents.filter(({ id, status }) => status !== 'Completed' && !places.includes(id));
  if (added.length > 0) setPlaces([...places, ...added.map(({ id }) => id)]);
  const calls = places.flatMap((id) => incidents.find((incident) => incident.id === id) ?? []);
  if (calls.length === 0) return null;
  return (
    <Column gap="sm">
      <PartTitle text="ASSIGN TO INCIDENT" />
      {/* All open calls but its own: on a phone, this may be the only way to the patient who has waited longest. */}
      <FlatList
        horizontal
        data={calls}
        keyExtractor={({ id }) => id}
        initialNumToRender={20}
        showsHorizontalScrollIndicator={SHOWS_SCROLL_BAR}
        keyboardShouldPersistTaps="handled"
        style={{ marginHorizontal: -spacing.md }}
        contentContainerStyle={{ gap: spacing.sm, paddingHorizontal: spacing.md }}
        renderItem={({ item: incident }) => (
          <StatusChip
            isLarge
            label={`#${incident.incident_num} ${incident.call_type ?? ''}`}
            color={getIncidentStatusColor(incident.status ?? '')}
            textColor={getIncidentStatusTextColor(incident.status ?? '')}
            onPress={() => onChoose(incident)}
          />
        )}
      />
    </Column>
  );
}

export function PartTitle({ text }: { text: string }) {
  return <SectionTitle title={text} />;
}

function ChipRow({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Column gap="sm">
      <PartTitle text={title} />
      <Strip>{children}</Strip>
    </Column>
  );
}
