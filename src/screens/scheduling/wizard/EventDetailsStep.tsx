/*
 * Edits an event's name, state, venue and notes. Each row shows a value of the draft and reports a
 * change through onUpdate, and nothing is stored here. Two labels say more than the name of their
 * field: whether the event's name equals the project's, and whether the venues are filtered or one
 * has still to be picked.
 */
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { FormColumns } from '@/components/screen/Columns';
import { StepPanel } from '@/components/steps/StepPanel';
import { Remark } from '@/components/states/Remark';

import { StateRow, VenueRow } from '../eventFields/PlaceRows';

import type { EventDraft } from './useEventDraft';

/**
 * Applies to the notes alone. The row of the event's name sets no limit.
 */
const MAX_NOTES_LENGTH = 1000;

interface EventDetailsStepProps {
  draft: EventDraft;
  /**
   * Gets just the changed fields, so the receiver has to keep the others.
   */
  onUpdate: (changes: Partial<EventDraft>) => void;
}

export function EventDetailsStep({ draft, onUpdate }: EventDetailsStepProps) {
  const { linkedProject, eventName, place, notes } = draft;
  // Found by comparing, not remembered: an edit of the name removes "from project" from the label,
  // and typing the project's name again brings it back.
  const isFromProject = linkedProject !== null && eventName === linkedProject.name;
  // Entries that don't apply are falsy and are filtered out when the label is joined. With the
  // state "NJ" and a venue that has a name but no id, it reads "Venue · filtered by NJ · tap to
  // pick", and with neither just "Venue".
  const venueNotes = [
    place.state && `filtered by ${place.state}`,
    // A project contains only the venue's name. The venue must be picked, since it has the time zone.
    place.venueName && !place.venueId && 'tap to pick',
  ];
  // Shared by the rows for state and venue. Each hands over a whole `place`, which replaces the
  // old one, so the state, the venue and its time zone change together.
  const placeRow = { place, onChange: (changed: typeof place) => onUpdate({ place: changed }) };
  return (
    <StepPanel>
      {linkedProject && (
        <Remark isStrong icon="checkmark-circle" color="success">
          {`Linked to: ${linkedProject.name}`}
        </Remark>
      )}
      <FormColumns areRows>
        <TextEditorRow
          icon="text-outline"
          label={isFromProject ? 'Event Name · from project' : 'Event Name'}
          value={eventName}
          placeholder="Enter event name..."
          title="Event Name"
          editorPlaceholder="Enter event name..."
          fieldKey="wizardEventName"
          multiline={false}
          onEdited={(text) => onUpdate({ eventName: text })}
        />
        <StateRow
          {...placeRow}
          icon="flag-outline"
          placeholder="Select state..."
          fieldKey="wizardState"
          searchPlaceholder="Search by name or abbreviation..."
        />
        <VenueRow
          {...placeRow}
          icon="location-outline"
          label={['Venue', ...venueNotes].filter(Boolean).join(' · ')}
          placeholder="Select venue..."
          fieldKey="wizardVenue"
          searchPlaceholder="Search venues..."
        />
        <TextEditorRow
          icon="document-text-outline"
          label="Notes"
          value={notes}
          placeholder="Additional event details..."
          maxPreviewLines={3}
          title="Event Notes"
          editorPlaceholder="Additional event details..."
          fieldKey="wizardNotes"
          multiline
          maxLength={MAX_NOTES_LENGTH}
          onEdited={(text) => onUpdate({ notes: text })}
        />
      </FormColumns>
    </StepPanel>
  );
}
