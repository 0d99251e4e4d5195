/*
 * Shows a short form for a new event and saves it in the time zone of its venue. As on the
 * one-page form, `useEventEntry` keeps the entries and `useSave` sends them, but here a picked
 * start day also sets the end day, and `canSaveEvent` checks everything when the button is
 * pressed. A venue with a time zone is therefore required. The division comes from the user's
 * profile and is shown without a way to edit it.
 */
import { createEvent } from '@/api/scheduling/events/eventWrites';
import { newLocalId } from '@/api/scheduling/newId';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconText } from '@/components/basics/IconText';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import { canSaveEvent } from '../eventFields/canSaveEvent';
import { ClocksNote } from '../eventFields/ClocksNote';
import { NO_PLACE, type EventPlace } from '../eventFields/eventPlace';
import { EventTimeTiles } from '../eventFields/EventTimeTiles';
import { StateRow, VenueRow } from '../eventFields/PlaceRows';
import { instantsOf, type EventDates } from '../eventFields/useEventDates';
import { useEventEntry } from '../eventFields/useEventEntry';
import { FormSection } from '../forms/FormSection';
import type { SchedulingTools } from '../routes';

import { endDayFrom, formatDay, nextHour } from './quickTimes';

const MAX_NOTES_LENGTH = 1000;
const EMPTY = { name: '', notes: '', place: NO_PLACE };

/** Creates an event with few entries, in the venue's time zone. */
export function QuickCreateEventScreen({ navigation }: ScreenProps<SchedulingTools, 'QuickCreateEvent'>) {
  useAppHeader({ title: 'New Event', back: navigation.goBack, action: null });
  const { userProfile } = useAuth();
  // An empty division in the profile falls back as well, not just a missing one.
  const division = userProfile?.homeDivision || 'Halvoric';
  const { entered, change, dates, pick, lay, entry } = useEventEntry(EMPTY, nextHour);
  const { name, notes, place } = entered;
  // Trimmed once for the check, the save and the message, so a name made of spaces counts as
  // missing.
  const eventName = name.trim();
  const { venueId, timeZone, state } = place;
  // Until a venue gives a time zone, the phone's clocks count. Such a window is never saved from
  // here, since `create` refuses an event without a zone.
  const window = instantsOf(dates, timeZone);
  const { save, isSending } = useSave(
    (id) =>
      createEvent(id, {
        eventName,
        ...window,
        enteredIn: timeZone,
        venueId,
        division,
        state,
        notes: notes.trim(),
      }),
    {
      entry,
      draftKey: 'quick event',
      isNew: true,
      makeId: () => newLocalId('event'),
      failureTitle: 'Error',
      failureMessage: 'Failed to create event',
      success: () => ['Event created', `"${eventName}" saved.`],
      then: navigation.goBack,
    },
  );

  // A new start day carries the end day along; a new start time leaves the end alone. Picking an
  // end goes through `pick` by itself, which moves an end at or before the start to the next day:
  // with a start at 18:00, an end of 2:00 on the same day lands on the following one.
  function pickTime(field: keyof EventDates, picked: Date) {
    pick(field, picked);
    // Must follow `pick`, as both updates queue and this one is laid over its result. `dates`
    // still holds the values from before the pick, so `endDayFrom` gets the new start day together
    // with the old start and end.
    if (field === 'startDate') lay({ endDate: endDayFrom(picked, dates) });
  }

  // The check tells the user the first problem it finds: the name, then the time zone, then the
  // dates. A state alone isn't enough, because choosing one leaves the time zone null.
  function create() {
    if (canSaveEvent({ eventName, timeZone, ...window })) void save();
  }

  // Shared by the start and end tiles, whose labels differ and are therefore given at each tile.
  const times = { dates, onPick: pickTime, formatDay };
  // Both rows edit the same place. A state chosen first narrows the venue search and is kept when
  // a venue is picked; without one, the venue's name may supply it.
  const placeRow = { place, onChange: (chosen: EventPlace) => change({ place: chosen }) };
  // The note on time zones waits for a venue's zone, so this form never announces the phone's. The
  // row at the bottom opens the longer form without passing on what was entered here.
  return (
    <Screen>
      <FormFields isSaving={isSending}>
        <Columns width="text" most={2}>
          <FormSection title="EVENT">
            <TextEditorRow
              icon="text-outline"
              label="Name"
              value={name}
              placeholder="Tap to enter name"
              maxPreviewLines={1}
              title="Event Name"
              editorPlaceholder="Enter event name…"
              fieldKey="qceEventName"
              multiline={false}
              onEdited={(text) => change({ name: text })}
            />
          </FormSection>
          <FormSection title="WHEN">
            <EventTimeTiles
              of="start"
              labels={['Starts', 'At']}
              pickerTitles={['Start Date', 'Start Time']}
              {...times}
            />
            <EventTimeTiles
              of="end"
              labels={['Ends', 'At']}
              pickerTitles={['End Date', 'End Time']}
              {...times}
            />
            {timeZone && <ClocksNote zone={timeZone} at={window.startDate} />}
          </FormSection>
          <FormSection title="WHERE">
            <Column gap="sm">
              <VenueRow
                {...placeRow}
                icon="location-outline"
                placeholder="Tap to pick a venue"
                fieldKey="qceVenue"
                searchPlaceholder="Search venues…"
              />
              <StateRow
                {...placeRow}
                icon="flag-outline"
                placeholder="Tap to pick a state"
                fieldKey="qceState"
                searchPlaceholder="Search by name or abbreviation…"
              />
            </Column>
          </FormSection>
          <FormSection title="DETAILS">
            <TextEditorRow
              icon="document-text-outline"
              label="Notes"
              value={notes}
              placeholder="Optional"
              maxPreviewLines={3}
              title="Event Notes"
              editorPlaceholder="Optional details…"
              fieldKey="qceNotes"
              maxLength={MAX_NOTES_LENGTH}
              onEdited={(text) => change({ notes: text })}
            />
            <IconText
              icon="git-branch-outline"
              size="note"
              color="textQuiet"
            >{`Division · ${division}`}</IconText>
          </FormSection>
        </Columns>
        <Button label="Create Event" busy={isSending} onPress={create} />
        <RowGroup>
          <ListRow
            icon="options-outline"
            title="Advanced: link project & add shift templates"
            onPress={() => navigation.navigate('CreateEvent')}
          />
        </RowGroup>
      </FormFields>
    </Screen>
  );
}
