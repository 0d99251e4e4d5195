import { useState } from 'react';

import { fieldUnits, type CadUnit } from '@/api/dispatch/units';
import { Column } from '@/components/basics/Box';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useSettledTaps } from '@/components/steps/useSettledTaps';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { ChartRoutes } from '@/screens/charts/routes';
import { PickerSearch } from '@/screens/charts/record/pickers/PickerSearch';

import { pickedUnit } from './pickerResults';

/** Chooses the unit that brought a patient. */
export function UnitPickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'UnitPicker'>) {
  const { eventId, currentUnitId } = route.params;
  const [search, setSearch] = useState('');
  const taps = useSettledTaps('units');
  const { data, ...units } = useLoaded(eventId ? fieldUnits(eventId) : null);

  function choose({ id, unitIdSearchable }: CadUnit) {
    pickedUnit.set({ unitId: id, unitName: unitIdSearchable });
    navigation.goBack();
  }

  return (
    <Screen scroll={false} header={<ScreenHeader title="Select Unit" onBack={navigation.goBack} />}>
      <PickerSearch text={search} onChangeText={setSearch} placeholder="Search units..." />
      <Column fill style={taps}>
        <LoadedList
          {...units}
          data={eventId ? data && matchingUnits(data, search) : []}
          keyOf={({ id }) => id}
          renderItem={(unit) => (
            <ChoiceCard
              title={unit.unitIdSearchable}
              hint={[unit.unitType, unit.status].filter(Boolean).join(' · ')}
              isChosen={unit.id === currentUnitId}
              onPress={() => choose(unit)}
            />
          )}
          empty={
            <EmptyState
              icon="medkit-outline"
              title={search ? 'No matching units.' : 'No units for this event.'}
            />
          }
        />
      </Column>
    </Screen>
  );
}

/** "M2" comes before "M10". */
function matchingUnits(units: readonly CadUnit[], search: string): CadUnit[] {
  const text = search.trim().toLowerCase();
  return units
    .filter(({ unitIdSearchable, unitType }) =>
      [unitIdSearchable, unitType].some((one) => one.toLowerCase().includes(text)),
    )
    .sort((one, other) =>
      one.unitIdSearchable.localeCompare(other.unitIdSearchable, undefined, { numeric: true }),
    );
}
