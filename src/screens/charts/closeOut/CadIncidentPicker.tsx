import { useState } from 'react';

import { useEventZone } from '@/contexts/events/useEventZone';
import { eventIncidents, type CadIncident } from '@/api/dispatch/incidents';
import {
  cleanIncidentLocation,
  getIncidentStatusTextColor,
  INCIDENT_STATUS_COLORS,
} from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { useSettledTaps } from '@/components/screen/SettledTaps';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatTime24 } from '@/lib/time/time24';
import { inkOn } from '@/theme/ink';
import { colors } from '@/theme/tokens';

const MOST_UNITS = 6;

interface CadIncidentPickerProps {
  /** The event's legacy id. Empty if there is no event. */
  eventId: string;
  /** The incident's legacy id or its hosted one. */
  selectedIncidentId: string | null;
  /** `time` is when the call came in, as the list shows it. */
  onSelect: (incident: CadIncident, time: string) => void;
}

/** The calls of an event, to find the one that led to a patient. */
export function CadIncidentPicker({ eventId, selectedIncidentId, onSelect }: CadIncidentPickerProps) {
  const [search, setSearch] = useState('');
  const { data, ...incidents } = useLoaded(eventId ? eventIncidents(eventId) : null);
  const zone = useEventZone(eventId);
  // A new call pushes the others down, so that another one lies under the finger.
  useSettledTaps(data?.[0]?.id ?? '');

  function timeOf({ createdDate }: CadIncident): string {
    if (!createdDate || zone === undefined) return '';
    return zone ? formatTime24(createdDate, zone) : `${formatTime24(createdDate)} Local`;
  }

  return (
    <ChoiceList
      {...incidents}
      search={{ text: search, onChangeText: setSearch, placeholder: 'Search incidents...' }}
      data={eventId ? data && matchingIncidents(data, search) : []}
      keyOf={({ id }) => id}
      choiceOf={(incident) => ({
        title: incident.incidentType || 'Incident',
        left: <NumberBadge incident={incident} />,
        hint: <IncidentFacts incident={incident} time={timeOf(incident)} />,
      })}
      isChosen={({ id, recordId }) => [id, recordId].includes(selectedIncidentId ?? '')}
      onChoose={(incident) => onSelect(incident, timeOf(incident))}
      empty={
        <EmptyState
          icon="documents-outline"
          title={search ? 'No matching incidents.' : 'No active incidents for this event.'}
        />
      }
    />
  );
}

function NumberBadge({ incident: { incidentNum, status } }: { incident: CadIncident }) {
  const color = INCIDENT_STATUS_COLORS[status] ?? colors.greyBorder;
  return (
    <Column
      center
      radius="sm"
      background={color as `#${string}`}
      padX={8}
      style={{ minWidth: 52, minHeight: 44 }}
    >
      <Text size="heading" weight="bold" color={inkOn(color, getIncidentStatusTextColor(status))}>
        {incidentNum ?? '—'}
      </Text>
    </Column>
  );
}

function IncidentFacts({ incident, time }: { incident: CadIncident; time: string }) {
  const { location, status, assignedUnits } = incident;
  const facts = [time, cleanIncidentLocation(location), status].filter(Boolean).join(' · ');
  const others = assignedUnits.length - MOST_UNITS;
  return (
    <Column gap="xs">
      <Text size="note" color="textSecondary">
        {facts}
      </Text>
      {assignedUnits.length > 0 && (
        <Row wrap gap="xs">
          {assignedUnits.slice(0, MOST_UNITS).map((unit) => (
            <Badge key={unit} label={unit} />
          ))}
          {others > 0 && <Badge label={`+${others}`} />}
        </Row>
      )}
    </Column>
  );
}

/** Only texts of at least this length are searched for in ids: a short call number occurs in nearly every id. */
const MIN_ID_SEARCH_LENGTH = 6;

function matchingIncidents(incidents: readonly CadIncident[], search: string): CadIncident[] {
  const text = search.trim().toLowerCase();
  const isIn = (one: string) => one.toLowerCase().includes(text);
  return incidents.filter(
    ({ incidentType, location, incidentNum, id }) =>
      [incidentType, location, String(incidentNum ?? '')].some(isIn) ||
      (text.length >= MIN_ID_SEARCH_LENGTH && isIn(id)),
  );
}
