import { createSignedDocumentUrl, labelFor, vehicleRecords } from '@/api/fleet';
import { Column } from '@/components/basics/Box';
import { ADD_BUTTON_ROOM, FloatingAddButton } from '@/components/basics/FloatingAddButton';
import { Icon } from '@/components/basics/Icon';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { attempt } from '@/services/attempt';
import { openBeside } from '@/services/openBeside';

import type { FieldOpsRoutes } from '../routes';
import { forFleetKeepers } from './access';

export const VehicleRecordsScreen = forFleetKeepers(Records);

/** One vehicle's papers; a tap opens them beside the app. */
function Records({ route, navigation }: ScreenProps<FieldOpsRoutes, 'VehicleRecords'>) {
  const { vehicleId, vehicleName } = route.params;
  const loaded = useLoaded(vehicleRecords(vehicleId));
  const open = (documentPath: string) =>
    attempt(() => openBeside(createSignedDocumentUrl(documentPath)), {
      failureTitle: 'Document unavailable',
      failureMessage: 'Could not open document',
    });
  return (
    <>
      <LoadedList
        {...loaded}
        keyOf={({ id }) => id}
        isCard
        renderItem={({ title, category, expiryDate, documentPath }) => (
          <ListRow
            icon="document-text-outline"
            title={title}
            subtitle={`${labelFor(category)}${expiryDate ? ` • expires ${expiryDate}` : ''}`}
            right={<Icon name="open-outline" color="iconSecondary" />}
            onPress={() => void open(documentPath)}
          />
        )}
        empty={
          <EmptyState
            icon="document-text-outline"
            title={`No records yet for ${vehicleName ?? 'this vehicle'}. Tap “Add” to upload one.`}
          />
        }
        footer={<Column style={{ height: ADD_BUTTON_ROOM }} />}
      />
      <FloatingAddButton
        showsLabel
        label="Add"
        onPress={() => navigation.navigate('VehicleRecordUpload', { vehicleId })}
      />
    </>
  );
}
