import { useState } from 'react';

import { fieldUnits, type CadUnit } from '@/api/dispatch/units';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { ChartRoutes } from '@/screens/charts/routes';

import { pickedUnit } from './pickerResults';

/** Chooses the unit that brought a patient. */
export function UnitPickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'UnitPicker'>) {
  const { eventId, currentUnitId } = route.params;
  const [search, setSearch] = useState('');
  const { data, ...units } = useLoaded(eventId ? fieldUnits(eventId) : null);

  function choose({ id, unitIdSearchable }: CadUnit) {
    pickedUnit.set({ unitId: id, unitName: unitIdSearchable });
    navigation.goBack();
  }

  return (
    <Screen scroll={false} header={<ScreenHeader title="Select Unit" onBack={navigation.goBack} />}>
      <ChoiceList
        {...units}
        search={{ text: search, onChangeText: setSearch, placeholder: 'Search units...' }}
        data={eventId ? data && matchingUnits(data, search) : []}
        keyOf={({ id }) => id}
        choiceOf={({ unitIdSearchable, unitType, status }) => ({
          title: unitIdSearchable,
          hint: [unitType, status].filter(Boolean).join(' · '),
        })}
        isChosen={({ id }) => id === currentUnitId}
        onChoose={choose}
        empty={
          <EmptyState
            icon="medkit-outline"
            title={search ? 'No matching units.' : 'No units for this event.'}
          />
        }
      />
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
