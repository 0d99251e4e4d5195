/*
 * Shows the form for a new shift and stores it as a draft of the chosen event. The values come
 * from useNewShift and the field components change them through one shared change function. On
 * saving, the shift is first checked against its staff member and then against the event, which
 * yields the extension of the event's dates. After that the shift is created, and the event is
 * extended last.
 */
import { triggerEventChatSync } from '@/api/scheduling/events/eventChatSync';
import { applyEventExtension } from '@/api/scheduling/events/eventWindow';
import { newLocalId } from '@/api/scheduling/newId';
import { createShift } from '@/api/scheduling/shifts/shiftWrites';
import type { EventRangePatch } from '@/api/shifts/duplication';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { searchPicker } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';

import type { SchedulingRoutes } from '../routes';

import { AssignmentFields } from './AssignmentFields';
import { ChosenRow } from './ChosenRow';
import { fitToEvent } from './fitToEvent';
import { fitToStaff } from './fitToStaff';
import { FormSection } from './FormSection';
import { problemOf, toShiftInput, withEvent } from './shiftForm';
import {
  DutyFields,
  NotesField,
  ShiftTypeField,
  StaffField,
  TimeFields,
  type ShiftFieldsProps,
} from './ShiftFields';
import { StateRow } from './StateFields';
import { useNewShift } from './useNewShift';

const EVENT_GONE = 'This event was deleted, or you no longer have access. Choose another one.';

/** Adds a draft to an event. */
export function CreateShiftScreen({ route, navigation }: ScreenProps<SchedulingRoutes, 'CreateShift'>) {
  const { values, change, entry, event } = useNewShift(route.params);
  // The empty defaults also keep the word "undefined" out of the draft key below when the screen
  // is opened without parameters.
  const { preselectedEventId = '', defaultDate = '' } = route.params ?? {};
  const { event: chosen, staff, shiftType } = values;
  // Null means that the event can't be found, while undefined means that it hasn't loaded. A
  // missing event comes before problems in the form's values, because another event has to be
  // chosen anyway. While it loads there may be no problem to show, yet the button stays disabled
  // until event.data is there.
  const problem = event.data === null ? EVENT_GONE : problemOf(values);

  const { save, isSending } = useSave(
    async (id: string, extension: EventRangePatch) => {
      // The event's data is needed for its time zone, without which the times in the form can't be
      // turned into stored ones.
      if (!chosen || !event.data) return false;
      await createShift(id, { eventId: chosen.id, ...toShiftInput(values, event.data.eventTimeZone) });
      // The chat is synced only if somebody is assigned, and it isn't awaited, so a slow sync
      // doesn't hold up the save.
      if (staff) void triggerEventChatSync(chosen.id, 'CreateShift');
      // The extension comes after the shift has been created. If it reports false, the shift
      // exists all the same, which is why the result is passed on to the success message and isn't
      // treated as a failure.
      return { isExtended: await applyEventExtension(chosen.id, extension) };
    },
    {
      // The steps run in this order and stop at the first empty result. A false from fitToStaff is
      // turned into null, so fitToEvent isn't asked when the staff check has already ended the
      // save. The last result is the extension that the function above receives.
      check: async () =>
        event.data &&
        ((await fitToStaff(values, event.data.eventTimeZone)) || null) &&
        fitToEvent(values, event.data),
      entry,
      draftKey: `new shift ${preselectedEventId} ${defaultDate}`,
      isNew: true,
      makeId: () => newLocalId('shift'),
      failureTitle: 'Error',
      failureMessage: 'Failed to create shift. Please try again.',
      // Both messages report a saved shift. The second one tells the scheduler that the event
      // still has its old dates and has to be extended by hand.
      success: ({ isExtended }) =>
        isExtended
          ? ['Shift Created', `${shiftType} shift for "${chosen?.name}" saved as Unpublished.`]
          : [
              'Shift Created (event not extended)',
              `${shiftType} shift saved, but the event dates could not be updated. Please extend the event manually in Event Settings.`,
            ],
      then: navigation.goBack,
    },
  );

  // The sections share the same values and change function, so a change in one of them is seen by
  // the others on the next render.
  const fields = { values, change };
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader title="Create Shift" subtitle="Saved as Unpublished" onClose={navigation.goBack} />
      }
      footer={
        <Button
          icon="add"
          label="Create Shift"
          busy={isSending}
          disabled={!event.data || problem !== null}
          missing={chosen ? problem : 'Choose an event.'}
          onPress={() => void save()}
        />
      }
    >
      <FormFields isSaving={isSending}>
        <Columns most={2} gapY={spacing.lg}>
          <Column gap="lg">
            <EventField {...fields} />
            <ErrorBanner message={event.failed ? "The event's times and zone didn't load." : null}>
              <Button
                kind="secondary"
                icon="refresh"
                label="Try again"
                busy={event.isRefreshing}
                onPress={event.refresh}
              />
            </ErrorBanner>
            <ShiftTypeField {...fields} />
            <TimeFields {...fields} zone={event.data?.eventTimeZone} isRequired />
            <AssignmentFields key={chosen?.id} {...fields} hasUnits={event.data?.useCad} />
          </Column>
          <Column gap="lg">
            <StaffField
              {...fields}
              label="Staff"
              hint="Optional — leave blank to create an open shift"
              venueId={event.data?.venueId}
            />
            <StateRow {...fields} />
            <NotesField {...fields} label="Notes" />
            <DutyFields {...fields} />
          </Column>
        </Columns>
      </FormFields>
    </Screen>
  );
}

function EventField({ values: { event }, change }: ShiftFieldsProps) {
  // Another event also changes the key of AssignmentFields above. It is mounted anew then and
  // forgets the units and facilities that were picked for the previous event.
  const pick = usePicker(searchPicker, 'eventSelection', ({ id, name }) => change(withEvent({ id, name })));
  return (
    <FormSection title="EVENT" isRequired>
      {event ? (
        <ChosenRow
          icon="calendar-outline"
          title={event.name}
          actionIcon="close-circle"
          actionLabel="Clear the event"
          onAction={() => change(withEvent(null))}
        />
      ) : (
        <EditableRow
          label="Event"
          icon="calendar-outline"
          placeholder="Search events..."
          onPress={() =>
            pick({
              title: 'Select Event',
              searchType: 'event',
              placeholder: 'Search events...',
            })
          }
        />
      )}
    </FormSection>
  );
}
