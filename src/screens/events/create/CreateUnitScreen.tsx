/*
 * Shows a form with a unit's typed id and its type, and creates the unit for an event. useCreation
 * keeps the values, calls createUnitForShifts on saving and hands the stored unit to the screen
 * below under the field key. CreationFrame supplies the header and keeps Save disabled while the
 * typed id is blank.
 */
import { createUnitForShifts } from '@/api/dispatch/creation';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { unitForm } from '@/components/scheduling/placePickers';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { EventRoutes } from '../routes';

import { CreationFrame } from './CreationFrame';
import { useCreation } from './useCreation';

/**
 * The first entry is the type that a new form starts with, so reordering the list changes the
 * default.
 */
const CREATE_UNIT_TYPES = [
  'Medical Cart - BLS',
  'Medical Cart - ALS',
  'Field Squad - BLS',
  'Field Squad - ALS',
  'Bike Squad',
  'Golf Cart',
  'Ambulance - BLS',
  'Ambulance - ALS',
  'Command',
  'Support',
];

/**
 * Being outside the component, this stays the same object across renders.
 */
const EMPTY = { unitId: '', unitType: CREATE_UNIT_TYPES[0]! };

/** Adds a unit to an event, for shifts to be assigned to. */
export function CreateUnitScreen({ route }: ScreenProps<EventRoutes, 'CreateUnit'>) {
  const { eventId, fieldKey } = route.params;
  // The partial changes are ignored, because a new unit needs its type even if the user never
  // touched the chips. The id passed in is the record's own and separate from unitId, which the
  // user types.
  const form = useCreation(
    unitForm,
    fieldKey,
    EMPTY,
    (_, unit, id) => createUnitForShifts({ ...unit, id, eventKey: eventId }),
    { isNew: true, failureMessage: 'Failed to create unit' },
  );
  const { unitId, unitType } = form.values!;

  return (
    <CreationFrame title="New Unit" form={form} canSave={unitId.trim() !== ''} savingText="Creating unit…">
      <FormField
        ref={useFocusOnOpen()}
        label="UNIT ID"
        placeholder="e.g. R-23, 81-O"
        autoCapitalize="characters"
        autoCorrect={false}
        maxLength={60}
        {...form.field('unitId')}
      />
      <ChipSelect
        label="Unit type"
        options={CREATE_UNIT_TYPES}
        value={unitType}
        isKept
        isFilled
        onChange={(type) => form.set('unitType', type)}
      />
    </CreationFrame>
  );
}
