/*
 * Shows the facility of a chart in a row and lets the crew choose another in a sheet. The list
 * comes from the chart's event, and both the row and the sheet get it along with the same loading
 * state. A choice goes through `handleSelectFacility` into the `treatment_facility` column.
 */
import { useState } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import { eventFacilities, type MedicalFacility } from '@/api/facilities';
import { useLoaded } from '@/contexts/data/useLoaded';

import { FacilityPickerSheet, facilityRowValue } from '../pickers/FacilityPickerSheet';
import { RecordRow } from './RecordRow';
import { useChartColumn } from './useChartColumn';
import { useIsLocked } from './useIsLocked';

/** The tent where the patient is. */
export function FacilityRow({ chart }: { chart: NativeChart }) {
  const { referenceEvent: eventId, treatmentFacility } = chart;
  const [isOpen, setOpen] = useState(false);
  const [facilityId, setFacilityId] = useChartColumn(
    'treatment_facility',
    treatmentFacility,
    'Could not update facility',
  );
  const isLocked = useIsLocked();
  const facilities = useLoaded(eventId ? eventFacilities(eventId) : null);
  // Waiting ends in three ways: there is no event to load for, the list is here, or loading
  // failed. Without the first and the last the sheet would go on loading with nothing to come.
  const isLoaded = !eventId || facilities.data !== undefined || facilities.failed;

  // The sheet closes whatever was chosen. Choosing the current facility again writes nothing.
  function handleSelectFacility({ id }: MedicalFacility) {
    setOpen(false);
    if (id !== facilityId) setFacilityId(id);
  }

  return (
    <>
      <RecordRow
        label="Medical Facility"
        value={facilityRowValue(facilities.data ?? [], isLoaded, facilityId)}
        placeholder="Tap to set facility..."
        icon="business-outline"
        disabled={isLocked}
        onPress={() => setOpen(true)}
      />
      <FacilityPickerSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        facilities={facilities.data ?? []}
        loading={!isLoaded}
        currentFacilityId={facilityId}
        onSelect={handleSelectFacility}
      />
    </>
  );
}
