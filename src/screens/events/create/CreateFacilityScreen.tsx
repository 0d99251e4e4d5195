/*
 * Shows a short form for a treatment tent and stores it, as a new facility or as an update,
 * depending on whether the route carries one. The form's state comes from useCreation, which hands
 * the stored id, label and level to the screen below under the field key, while CreationFrame
 * draws the header and the saving state. If the user also wants the tent kept for the venue, that
 * second write comes after the event's own, and its failure ends in an alert rather than in a
 * failed save.
 */
import { useState } from 'react';

import { createFacility, saveVenueFacilityTemplate, updateFacility } from '@/api/facilities';
import { newLocalId } from '@/api/scheduling/newId';
import { Column } from '@/components/basics/Box';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { FormField } from '@/components/fields/FormField';
import { facilityForm } from '@/components/scheduling/placePickers';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import type { EventRoutes } from '../routes';

import { CreationFrame } from './CreationFrame';
import { useCreation } from './useCreation';

/**
 * The first level is preselected for a new facility. A stored facility may have a level outside
 * this list.
 */
const FACILITY_LEVELS = ['BLS', 'ALS', 'Mixed', 'Specialty'];
/** The longest name under which a venue keeps a tent. */
const MAX_NAME_LENGTH = 200;

/** Adds a treatment tent to an event, or changes one. */
export function CreateFacilityScreen({ route }: ScreenProps<EventRoutes, 'CreateFacility'>) {
  const { eventId, fieldKey, venueBubbleId, facility } = route.params;
  const { user } = useAuth();
  // State without a setter keeps the values of the first render as the form's starting point. An
  // existing facility without a level starts with '' and not with 'BLS', so that opening and
  // renaming it does not give it a level.
  const [before] = useState({
    name: facility?.name ?? '',
    level: facility ? (facility.level ?? '') : FACILITY_LEVELS[0]!,
    isForVenue: false,
  });

  const form = useCreation(
    facilityForm,
    fieldKey,
    before,
    async (changes, { name, level, isForVenue }, id) => {
      // An update takes its fields from the partial changes: a name missing there goes out as
      // undefined, not as an empty name. A new facility takes the full values instead.
      const stored = facility
        ? await updateFacility(facility.bubbleId, {
            facilityName: changes.name?.trim(),
            level: changes.level,
          })
        : await createFacility(eventId, name.trim(), { id, level, createdBy: user?.userId });
      // This must follow the event's write, since the alert in keepForVenue says that the facility
      // is already saved. It takes the full name and level, because a template needs both even if
      // just one was edited; an empty level becomes null.
      if (isForVenue && venueBubbleId) await keepForVenue(venueBubbleId, name.trim(), level || null);
      return { id: stored.id, label: stored.facilityName, level: stored.level };
    },
    {
      isNew: !facility,
      // The id made here reaches the store function as its third argument, where the branch for a
      // new facility uses it.
      makeId: () => newLocalId('facility'),
      failureMessage: facility ? 'Failed to update facility.' : 'Failed to create facility.',
    },
  );
  const { name, level, isForVenue } = form.values!;
  // For 'First aid' this is true, and the chips become 'First aid', 'BLS', 'ALS', 'Mixed',
  // 'Specialty', so the stored level can be shown as chosen. An empty level is left out, or a
  // blank chip would appear.
  const isOlderLevel = level !== '' && !FACILITY_LEVELS.includes(level);

  return (
    <CreationFrame
      title={facility ? 'Edit Medical Facility' : 'New Medical Facility'}
      form={form}
      canSave={name.trim() !== ''}
      savingText={facility ? 'Saving changes…' : 'Creating facility…'}
    >
      <FormField
        label="FACILITY NAME"
        placeholder="e.g. Main Aid Station, North Tent"
        autoCorrect={false}
        maxLength={MAX_NAME_LENGTH}
        {...form.field('name')}
      />
      <ChipSelect
        label="Level of care"
        options={isOlderLevel ? [level, ...FACILITY_LEVELS] : FACILITY_LEVELS}
        value={level}
        isKept
        isFilled
        onChange={(chosen) => form.set('level', chosen)}
      />
      {venueBubbleId && (
        <Column background="surface" border radius="md">
          <SwitchRow
            title="Save to venue"
            subtitle="Reuse this facility on future events at this venue"
            value={isForVenue}
            onValueChange={(isOn) => form.set('isForVenue', isOn)}
          />
        </Column>
      )}
    </CreationFrame>
  );
}

/** Also keeps the tent for later events at the venue. If that fails, the event still has it. */
async function keepForVenue(venueId: string, name: string, level: string | null): Promise<void> {
  // The error is not thrown on. If it were, the store function would reject and the screen below
  // would not get a facility that the event already has.
  try {
    await saveVenueFacilityTemplate(venueId, name, level);
  } catch (error) {
    const reason = explainError(error, 'unknown error');
    showAlert('Saved to event', `The facility was saved, but saving to the venue failed: ${reason}`);
  }
}
