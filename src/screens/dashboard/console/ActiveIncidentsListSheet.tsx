/*
 * Shows an event's open incidents in a bottom sheet, one row each, with a colored strip for the
 * status. Two reads feed it: the incidents drive the list with its loading and empty states, while
 * the units are looked up by incident id and only add to a row. Closing the sheet turns both reads
 * off.
 */
import { View } from 'react-native';

import { activeEventIncidents, unitsOnCalls, type ActiveIncident } from '@/api/dispatch/activeIncident';
import { cleanIncidentLocation, getIncidentStatusColor } from '@/api/dispatch/vocabulary';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { LoadedList } from '@/components/lists/LoadedList';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';

interface ActiveIncidentsListSheetProps {
  visible: boolean;
  onClose: () => void;
  eventBubbleId: string;
}

/** The open calls of the whole event, for a crew that wants to know what goes on. */
export function ActiveIncidentsListSheet({ visible, onClose, eventBubbleId }: ActiveIncidentsListSheetProps) {
  const incidents = useLoadedOverScreens(visible ? activeEventIncidents(eventBubbleId) : null);
  // Only the data is taken, so units that are late or fail to load never hold up the list. The
  // rows just appear without them.
  const units = useLoadedOverScreens(visible ? unitsOnCalls(eventBubbleId) : null).data;
  return (
    <BottomSheetModal visible={visible} onClose={onClose} backgroundColor="background">
      <ScreenHeader title="Active Incidents On Site" onClose={onClose} />
      <LoadedList
        {...incidents}
        keyOf={({ id }) => id}
        isDense
        renderItem={(incident) => <IncidentRow incident={incident} units={units?.[incident.id]} />}
        empty={<EmptyState icon="checkmark-circle-outline" title="No active incidents." />}
      />
    </BottomSheetModal>
  );
}

function IncidentRow({ incident, units }: { incident: ActiveIncident; units: string[] | undefined }) {
  const { incidentNum, callTypeLabel, callType, priority, location, status } = incident;
  // Gives, for example, "#12 · Fall · P2". The check against null keeps a priority of 0 as "P0",
  // while a missing one becomes false and is filtered out.
  const what = [
    `#${incidentNum}`,
    callTypeLabel || callType || 'Incident',
    priority !== null && `P${priority}`,
  ];
  // No units, or units not loaded yet, leave nothing to join, and the filter drops that part
  // together with its separator.
  const where = [location ? cleanIncidentLocation(location) : 'Unknown location', status, units?.join(', ')];
  return (
    <Row align="stretch" background="surface" border radius="md" style={{ overflow: 'hidden' }}>
      <View style={{ width: 4, backgroundColor: getIncidentStatusColor(status) }} />
      <Column fill pad={12} gap={2}>
        <Text weight="semiBold">{what.filter(Boolean).join(' · ')}</Text>
        <Text size="label" color="textSecondary">
          {where.filter(Boolean).join(' · ')}
        </Text>
      </Column>
    </Row>
  );
}
