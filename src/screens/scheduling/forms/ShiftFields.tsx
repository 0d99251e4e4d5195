/*
 * Provides the sections that the screens for new and existing shifts put together. They keep no
 * copy of the form: each section reads from values and reports just the fields it changes through
 * change, so the state stays with the screen's hook. Type and staff are chosen in pickers, notes
 * in a text editor, and the times in tiles that are read in the event's zone. The time section
 * also scrolls its end into view when the end becomes unusually late.
 */
import { useContext, useEffect, useRef } from 'react';
import { View } from 'react-native';

import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { searchPicker } from '@/components/editors/pickers';
import { shiftTypePicker } from '@/components/scheduling/shiftTypePicker';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { ScrollToContext } from '@/components/screen/scrollTo';
import { dayOfLateEnd } from '@/lib/time/time24';
import { shortZoneNameAt, type Zone } from '@/lib/time/zoneTime';

import { EventTimeTiles } from '../eventFields/EventTimeTiles';
import { LongShiftNote } from '../eventFields/LongShiftNote';
import { afterPick, type EventDates, instantsOf } from '../eventFields/useEventDates';

import { ChosenRow } from './ChosenRow';
import { FormSection } from './FormSection';
import { formatDay, MAX_NOTES_LENGTH, type ShiftFormState } from './shiftForm';

// What the forms for a new and for an existing shift have in common.

export interface ShiftFieldsProps {
  values: ShiftFormState;
  /**
   * Takes only the fields that differ, and the rest of the form is kept. A section must not send
   * values it didn't change, or it could overwrite those of another.
   */
  change: (changes: Partial<ShiftFormState>) => void;
}

export function ShiftTypeField({ values, change }: ShiftFieldsProps) {
  // The key names the field for which the picker's answer is meant, so it has to differ from those
  // of the other pickers in the same form.
  const pick = usePicker(shiftTypePicker, 'shiftTypeSelection', (shiftType) => change({ shiftType }));
  return (
    <FormSection title="SHIFT TYPE">
      <EditableRow
        label="Shift Type"
        icon="medkit-outline"
        value={values.shiftType}
        placeholder="Select shift type"
        onPress={() => pick({ currentType: values.shiftType })}
      />
    </FormSection>
  );
}

interface TimeFieldsProps extends ShiftFieldsProps {
  /** The event's time zone, once it is known. */
  zone: Zone;
  isRequired?: boolean;
}

export function TimeFields({ values, change, zone, isRequired }: TimeFieldsProps) {
  // Called for a date as well as for a time. afterPick gets the other three values too, because
  // moving the start can also affect the end.
  function pick(name: keyof EventDates, picked: Date) {
    const { startDate, startTime, endDate, endTime } = values;
    // All four values are set, so that none of them changes any more when the event is loaded.
    change(afterPick({ startDate, startTime, endDate, endTime }, name, picked));
  }
  // The form holds dates and times as separate values. Here they are joined into instants in the
  // event's zone, which the zone's name and the note on long shifts need. The tiles below still
  // get the values as they were picked.
  const times = instantsOf(values, zone);
  // An empty string means that the end isn't late. The ref goes on the view around the END
  // section, so that the note inside it is scrolled into sight as well.
  const end = useInSightOnce(dayOfLateEnd(times.startDate, times.endDate) !== '');
  const tiles = { dates: values, onPick: pick, labels: ['Date', 'Time'], formatDay } as const;
  return (
    <Column gap="md">
      {zone && (
        <Text size="note" color="textQuiet">
          {`Times shown in event timezone (${shortZoneNameAt(times.startDate, zone)}).`}
        </Text>
      )}
      <FormSection title="START" isRequired={isRequired}>
        <EventTimeTiles of="start" pickerTitles={['Select Start Date', 'Select Start Time']} {...tiles} />
      </FormSection>
      <View ref={end}>
        <FormSection title="END" isRequired={isRequired}>
          <EventTimeTiles of="end" pickerTitles={['Select End Date', 'Select End Time']} {...tiles} />
          <LongShiftNote {...times} zone={zone} />
        </FormSection>
      </View>
    </Column>
  );
}

/** Scrolls to a view as soon as `isDue`, since large text may have pushed its new content below the screen. */
function useInSightOnce(isDue: boolean) {
  const view = useRef<View>(null);
  // Starts with the first isDue, so a form that opens with a late end doesn't scroll by itself.
  // Only a change from false to true does: with false, true, true, false, true it scrolls twice,
  // at the second and at the last.
  const wasDue = useRef(isDue);
  const scrollTo = useContext(ScrollToContext);
  // An effect runs after the render, so the new content is already part of the view when the
  // scrolling starts.
  useEffect(() => {
    if (isDue && !wasDue.current && view.current) scrollTo(view.current);
    // Set after the comparison, since setting it earlier would make the two always equal and
    // nothing would ever scroll.
    wasDue.current = isDue;
  }, [isDue, scrollTo]);
  return view;
}

interface StaffFieldProps extends ShiftFieldsProps {
  label: string;
  hint?: string;
  /** The event's venue, which may have a list of people who are authorized to work there. Undefined until it is known. */
  venueId: string | null | undefined;
}

export function StaffField({ values: { staff }, change, label, hint, venueId }: StaffFieldProps) {
  // A result without a role shows its subtitle instead, so the chosen row still has a second line
  // if the search gave one.
  const pick = usePicker(searchPicker, 'staffSelection', ({ id, name, role, subtitle }) =>
    change({ staff: { id, name, role: role ?? subtitle } }),
  );
  // Searching is disabled while venueId is undefined, because the list of people could not yet be
  // narrowed to the venue. Null means that the event has no venue: the search is open then and
  // goes out without one. Clearing a staff member who is already chosen works in either case.
  return (
    <FormSection title="ASSIGN STAFF" hint={hint}>
      {staff ? (
        <ChosenRow
          icon="person-outline"
          title={staff.name}
          subtitle={staff.role}
          actionIcon="close-circle"
          actionLabel="Clear the staff member"
          onAction={() => change({ staff: null })}
        />
      ) : (
        <EditableRow
          label={label}
          icon="person-outline"
          placeholder="Search by name..."
          disabled={venueId === undefined}
          onPress={() =>
            pick({
              title: 'Assign Staff',
              searchType: 'staff',
              placeholder: 'Search by name...',
              venueBubbleId: venueId ?? undefined,
            })
          }
        />
      )}
    </FormSection>
  );
}

/**
 * The label differs between the two forms, while the editor's title and the key of the field are
 * the same in both.
 */
export function NotesField({ values, change, label }: ShiftFieldsProps & { label: string }) {
  return (
    <FormSection title="NOTES">
      <TextEditorRow
        label={label}
        icon="document-text-outline"
        value={values.notes}
        placeholder="Shift notes or instructions..."
        fieldKey="notes"
        title="Shift Notes"
        editorPlaceholder="Shift notes or instructions..."
        multiline
        maxLength={MAX_NOTES_LENGTH}
        onEdited={(notes) => change({ notes })}
      />
    </FormSection>
  );
}

/**
 * The two switches are independent of each other, and each reports just its own field.
 */
export function DutyFields({ values, change }: ShiftFieldsProps) {
  return (
    <>
      <FormSection title="TECH BAG">
        <RowGroup>
          <SwitchRow
            title="Tech Bag Required"
            subtitle="Provider will be reminded to bring their Tech Bag"
            value={values.techBagRequired}
            onValueChange={(techBagRequired) => change({ techBagRequired })}
          />
        </RowGroup>
      </FormSection>
      <FormSection title="WRAP-UP">
        <RowGroup>
          <SwitchRow
            title="Require Shift Wrap-Up"
            subtitle="Provider must complete chart review + notes before check-out"
            value={values.requiresWrapUp}
            onValueChange={(requiresWrapUp) => change({ requiresWrapUp })}
          />
        </RowGroup>
      </FormSection>
    </>
  );
}
