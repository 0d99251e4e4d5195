import { vehicles } from '@/api/fleet';
import { Icon } from '@/components/basics/Icon';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { FieldOpsRoutes } from '../routes';
import { forFleetKeepers } from './access';

export const VehicleListScreen = forFleetKeepers(Vehicles);

function Vehicles({ navigation }: ScreenProps<FieldOpsRoutes, 'VehicleList'>) {
  const loaded = useLoaded(vehicles);
  return (
    <LoadedList
      {...loaded}
      keyOf={({ id }) => id}
      isCard
      renderItem={({ id, name, plate }) => (
        <ListRow
          icon="car-outline"
          title={name}
          subtitle={plate ?? undefined}
          right={<Icon name="chevron-forward" color="iconSecondary" />}
          onPress={() => navigation.navigate('VehicleRecords', { vehicleId: id, vehicleName: name })}
        />
      )}
      empty={<EmptyState icon="car-outline" title="No active vehicles found." />}
    />
  );
}
