import { View } from 'react-native';

import { activeEventIncidents, type ActiveIncident } from '@/api/dispatch/activeIncident';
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
  return (
    <BottomSheetModal visible={visible} onClose={onClose} backgroundColor="background">
      <ScreenHeader title="Active Incidents On Site" onClose={onClose} />
      <LoadedList
        {...incidents}
        keyOf={({ id }) => id}
        isDense
        renderItem={(incident) => <IncidentRow incident={incident} />}
        empty={<EmptyState icon="checkmark-circle-outline" title="No active incidents." />}
      />
    </BottomSheetModal>
  );
}

function IncidentRow({ incident }: { incident: ActiveIncident }) {
  const { incidentNum, callTypeLabel, callType, priority, location, status, involvedUnits } = incident;
  const what = [
    `#${incidentNum}`,
    callTypeLabel || callType || 'Incident',
    priority !== null && `P${priority}`,
  ];
  const where = [
    location ? cleanIncidentLocation(location) : 'Unknown location',
    status,
    involvedUnits.join(', '),
  ];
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
