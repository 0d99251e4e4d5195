import { useNavigation } from '@react-navigation/native';

import { triggerEventChatSync } from '@/api/scheduling/events/eventChatSync';
import { applyEventExtension } from '@/api/scheduling/events/eventWindow';
import { createShift } from '@/api/scheduling/shifts/shiftWrites';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { searchResult, type SearchPickerItem } from '@/components/editors/searchResult';
import { useEditedRecord } from '@/components/editors/useEditedField';
import { EditableRow } from '@/components/fields/EditableRow';
import { FormFields } from '@/components/forms/FormFields';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { spacing } from '@/theme/tokens';

import type { SchedulingRoutes } from '../routes';

import { AssignmentFields } from './AssignmentFields';
import { ChosenRow } from './ChosenRow';
import { fitToEvent } from './fitToEvent';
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

/** Adds a draft to an event. */
export function CreateShiftScreen({ route, navigation }: ScreenProps<SchedulingRoutes, 'CreateShift'>) {
  const { shiftId, values, change, isTouched, event } = useNewShift(route.params);
  const [isSaving, run] = useOneAtATime();
  const leave = useLeaveGuard(isTouched, { isSending: isSaving });
  const problem = problemOf(values);

  async function save() {
    const { event: chosen, staff, shiftType } = values;
    if (!chosen || !event.data) return;
    try {
      const extension = await fitToEvent(values, event.data);
      if (!extension) return;
      await createShift(shiftId, { eventId: chosen.id, ...toShiftInput(values, event.data.eventTimeZone) });
      if (staff) void triggerEventChatSync(chosen.id, 'CreateShift');
      const isExtended = await applyEventExtension(chosen.id, extension);
      showAlert(
        isExtended ? 'Shift Created' : 'Shift Created (event not extended)',
        isExtended
          ? `${shiftType} shift for "${chosen.name}" saved as Unpublished.`
          : `${shiftType} shift saved, but the event dates could not be updated. Please extend the event manually in Event Settings.`,
        [{ text: 'OK', onPress: () => leave(navigation.goBack) }],
      );
    } catch (error) {
      showAlert('Error', explainError(error, 'Failed to create shift. Please try again.'));
    }
  }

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
          busy={isSaving}
          disabled={!event.data || problem !== null}
          onPress={() => void run(save)}
        />
      }
    >
      <FormFields isSaving={isSaving}>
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
            <TimeFields {...fields} zone={event.data?.eventTimeZone} isRequired problem={problem} />
            <AssignmentFields {...fields} hasUnits={event.data?.useCad} />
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
  const { navigate } = useNavigation();
  useEditedRecord<SearchPickerItem>(
    'eventSelection',
    ({ id, name }) => id && name && change(withEvent({ id, name })),
    searchResult,
  );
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
            navigate('SearchPicker', {
              title: 'Select Event',
              searchType: 'event',
              fieldKey: 'eventSelection',
              placeholder: 'Search events...',
            })
          }
        />
      )}
    </FormSection>
  );
}
