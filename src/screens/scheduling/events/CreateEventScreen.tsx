/*
 * Shows a one-page form for a new event and saves it with `createEvent`. `useEventEntry` holds the
 * texts, place, days and times, and hands them to `useSave` as the entry of a draft. At each
 * render the days and times become two instants, read in the venue's time zone or, without a
 * venue, in the phone's. Those instants feed the note on time zones, the warning about the end and
 * the save itself, so what is checked is also what is sent.
 */
import { createEvent } from '@/api/scheduling/events/eventWrites';
import { newLocalId } from '@/api/scheduling/newId';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { formatDayLocally, phoneZone } from '@/lib/time/days';
import type { ScreenProps } from '@/lib/navigation/routes';

import { ClocksNote } from '../eventFields/ClocksNote';
import { NO_PLACE } from '../eventFields/eventPlace';
import { EventTimeTiles } from '../eventFields/EventTimeTiles';
import { VenueRow } from '../eventFields/PlaceRows';
import { instantsOf, type EventDates } from '../eventFields/useEventDates';
import { useEventEntry } from '../eventFields/useEventEntry';
import { ChosenRow } from '../forms/ChosenRow';
import { FormSection } from '../forms/FormSection';
import type { SchedulingTools } from '../routes';

const MAX_NAME_LENGTH = 200;
const MAX_NOTES_LENGTH = 500;
/**
 * Serves both as the division filled in at first and as the placeholder shown when the user
 * empties the field.
 */
const DIVISION = 'Halvoric';
const EMPTY = { name: '', place: NO_PLACE, division: DIVISION, notes: '' };

/** Makes an event on one page, with or without a venue and for any division. */
export function CreateEventScreen({ navigation }: ScreenProps<SchedulingTools, 'CreateEventSimple'>) {
  useHideSharedHeader();
  // `today` is passed uncalled, so that it runs once for the first render and not again at each
  // later one.
  const { entered, change, dates, lay, entry } = useEventEntry(EMPTY, today);
  const { name, place, division, notes } = entered;
  // Choosing a venue keeps the clock times but moves the instants. In summer, 8:00 is 12:00 UTC
  // for a venue in New York and 15:00 UTC for one in Los Angeles.
  const window = instantsOf(dates, place.timeZone);
  // Both are ISO texts in UTC with the same layout, so comparing them as texts puts them in order
  // of time. An end equal to the start counts as too early as well.
  const endsTooEarly = window.endDate <= window.startDate;
  // Texts are trimmed here and not while typing, so the form keeps what the user entered. A venue
  // is optional: without one, `venueId` goes out empty and `enteredIn` as null.
  const { save, isSending } = useSave(
    (id) =>
      createEvent(id, {
        eventName: name.trim(),
        ...window,
        timeZone: phoneZone(),
        enteredIn: place.timeZone,
        venueId: place.venueId,
        division: division.trim(),
        notes: notes.trim(),
      }),
    {
      entry,
      draftKey: 'event on one page',
      isNew: true,
      makeId: () => newLocalId('event'),
      failureTitle: 'Error',
      failureMessage: 'Failed to create event. Please try again.',
      success: () => ['Event Created', `"${name}" has been created successfully.`],
      then: navigation.goBack,
    },
  );

  // What the start and end tiles have in common. `as const` keeps `labels` a pair, as the tiles'
  // props demand; otherwise its type would be a list of any length.
  const times = {
    dates,
    labels: ['Date', 'Time'],
    // Uses `lay` and not `pick`, so an end at or before the start isn't moved to the next day.
    // With a start at 20:00, an end picked as 2:00 on the same day stays there, and the form shows
    // the warning until the user changes it.
    onPick: (field: keyof EventDates, picked: Date) => lay({ [field]: picked }),
    formatDay,
  } as const;
  // The venue's id decides whether the chosen venue or the search row is shown. Clearing the venue
  // resets the whole place, including its state and time zone: the next search isn't limited to a
  // state, and the times are read by the phone's clocks again. The button names one obstacle at a
  // time, a missing name before a wrong end.
  return (
    <Screen
      header={
        <ScreenHeader
          title="Create Event"
          rightIcon="close"
          rightLabel="Close"
          onRightPress={navigation.goBack}
        />
      }
    >
      <FormFields isSaving={isSending}>
        <Text color="textSecondary">Create a new event to begin scheduling shifts</Text>
        <FormSection title="EVENT NAME" isRequired>
          <TextEditorRow
            icon="calendar-outline"
            label="Event Name"
            value={name}
            placeholder="e.g. Summer Festival"
            editorPlaceholder="e.g. Summer Festival"
            fieldKey="eventName"
            maxLength={MAX_NAME_LENGTH}
            onEdited={(text) => change({ name: text })}
          />
        </FormSection>
        <Column gap="sm">
          <Columns width="text" most={2}>
            <FormSection title="START DATE & TIME" isRequired>
              <EventTimeTiles
                of="start"
                pickerTitles={['Select Start Date', 'Select Start Time']}
                {...times}
              />
            </FormSection>
            <FormSection title="END DATE & TIME" isRequired>
              <EventTimeTiles of="end" pickerTitles={['Select End Date', 'Select End Time']} {...times} />
            </FormSection>
          </Columns>
          <ClocksNote zone={place.timeZone} at={window.startDate} />
          {endsTooEarly && (
            <Row gap="sm" aria-live="polite">
              <Icon name="alert-circle" color="destructive" />
              <Text fill color="destructive">
                End must be after start.
              </Text>
            </Row>
          )}
        </Column>
        <Columns width="text" most={2}>
          <FormSection title="VENUE">
            {place.venueId ? (
              <ChosenRow
                icon="location"
                title={place.venueName}
                subtitle={place.venueAddress}
                actionIcon="close-circle"
                actionLabel="Clear the venue"
                onAction={() => change({ place: NO_PLACE })}
              />
            ) : (
              <VenueRow
                place={place}
                onChange={(chosen) => change({ place: chosen })}
                icon="location-outline"
                placeholder="Search venues..."
                fieldKey="venueSelection"
                searchPlaceholder="Search venues..."
              />
            )}
          </FormSection>
          <FormSection title="DIVISION">
            <TextEditorRow
              icon="business-outline"
              label="Division"
              value={division}
              placeholder={DIVISION}
              editorPlaceholder={DIVISION}
              fieldKey="division"
              onEdited={(text) => change({ division: text })}
            />
          </FormSection>
        </Columns>
        <FormSection title="NOTES">
          <TextEditorRow
            icon="document-text-outline"
            label="Notes"
            value={notes}
            placeholder="Additional event details..."
            title="Event Notes"
            editorPlaceholder="Additional event details..."
            fieldKey="notes"
            maxLength={MAX_NOTES_LENGTH}
            onEdited={(text) => change({ notes: text })}
          />
        </FormSection>
        <Button
          icon="add-circle-outline"
          label="Create Event"
          busy={isSending}
          missing={!name.trim() ? 'Enter a name.' : endsTooEarly && 'The end must be after the start.'}
          onPress={() => void save()}
        />
      </FormFields>
    </Screen>
  );
}

/** Today from 8:00 to 20:00. */
function today(): EventDates {
  // Two separate objects, because `setHours` changes a date in place. With a single one, the
  // second call would move the start to 20:00 too. The day and the time of each end can share an
  // object, since the form replaces these dates and doesn't alter them.
  const [start, end] = [new Date(), new Date()];
  start.setHours(8, 0, 0, 0);
  end.setHours(20, 0, 0, 0);
  return { startDate: start, startTime: start, endDate: end, endTime: end };
}

/**
 * Leaves out the year, which the tiles would show by default. Standing below the component does no
 * harm, as it is read only when the component renders, after the module has loaded.
 */
const formatDay = (day: Date) => formatDayLocally(day, 'Mon, Jan 5');
