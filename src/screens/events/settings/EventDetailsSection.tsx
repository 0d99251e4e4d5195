import { useNavigation } from '@react-navigation/native';

import {
  EVENT_TEXT_KEYS,
  EVENT_TEXTS,
  eventSettings,
  parseRecipients,
  type EventSettings,
  type EventText,
} from '@/api/events/settings';
import { compareClocks } from '@/api/venues/movedClocks';
import { Text } from '@/components/basics/Text';
import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { editedParam } from '@/components/editors/editorHandBack';
import { searchPicker } from '@/components/editors/pickers';
import { SavedTextRow } from '@/components/editors/SavedTextRow';
import type { SearchPickerItem } from '@/components/editors/searchResult';
import { useEditedField } from '@/components/editors/useEditedField';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { FormColumns } from '@/components/screen/Columns';
import { formatDateTime24Full } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import type { OwnText } from '@/services/data/sharedText';

import type { SettingsPart } from './EventSettingsScreen';
import type { StrandedPrompt } from './useEventSettings';

const MAX_NAME = 120;
const MAX_NOTES = 2000;
const DIVISIONS = 'division_visibility';

interface EventDetailsSectionProps extends SettingsPart {
  saveLimit: (field: StrandedPrompt['field'], value: string) => void;
  saveText: (column: EventText | 'event_name', text: OwnText) => Promise<boolean>;
}

/** Each row opens an editor, and saves what the editor hands back. */
export function EventDetailsSection({
  event,
  userCanEdit,
  save,
  saveLimit,
  saveText,
}: EventDetailsSectionProps) {
  const { navigate } = useNavigation();
  async function moveTo({ id, name }: SearchPickerItem) {
    if (await save({ venue: id }, { venueName: name })) await tellWhatToCheck(event);
  }
  const pickVenue = usePicker(searchPicker, 'venue', (venue) => void moveTo(venue));
  const pickProject = usePicker(searchPicker, 'project', ({ id, name }) =>
    save({ project_id: id, project_label: name || null }),
  );
  useEditedField(DIVISIONS, (text) => save({ [DIVISIONS]: JSON.parse(text) as string[] }));
  const { timeZone, start_date: start, end_date: end } = event;
  const divisions = event.division_visibility ?? [];
  const disabled = !userCanEdit;
  const shown = (time: string | null) => (time ? formatDateTime24Full(time, timeZone) : null);
  return (
    <>
      <FormColumns areRows>
        <SavedTextRow
          label="Event Name"
          placeholder="Untitled event"
          fieldKey="event_name"
          draftKey={`text of event ${event.id}: event_name`}
          maxLength={MAX_NAME}
          multiline={false}
          isWhole
          value={event.event_name ?? ''}
          disabled={disabled}
          save={(name) => saveText('event_name', name)}
        />
        <EditableRow
          label="Venue"
          placeholder="No venue selected"
          value={event.venueName}
          disabled={disabled}
          onPress={() =>
            pickVenue({ title: 'Select Venue', searchType: 'venue', placeholder: 'Search by venue name…' })
          }
        />
        <DateTimeRow
          label="Start"
          placeholder="Not set"
          title="Event Start"
          fieldKey="start_date"
          value={shown(start)}
          openAt={start}
          zone={timeZone}
          disabled={disabled}
          onEdited={(time) => saveLimit('start_date', time)}
        />
        <DateTimeRow
          label="End"
          placeholder="Not set"
          title="Event End"
          fieldKey="end_date"
          value={shown(end)}
          openAt={end}
          minValue={start ?? undefined}
          zone={timeZone}
          disabled={disabled}
          onEdited={(time) => saveLimit('end_date', time)}
        />
        <EditableRow
          label="Division Visibility"
          value={divisions.length > 0 ? divisions.join(', ') : 'Visible to all divisions'}
          disabled={disabled}
          onPress={() =>
            navigate('EditDivisions', { currentSelection: divisions, fieldKey: editedParam(DIVISIONS) })
          }
        />
        {EVENT_TEXT_KEYS.map((column) => (
          <SavedTextRow
            key={column}
            {...EVENT_TEXTS[column]}
            fieldKey={column}
            draftKey={`text of event ${event.id}: ${column}`}
            maxLength={MAX_NOTES}
            value={event[column] ?? ''}
            disabled={disabled}
            save={(text) => saveText(column, text)}
          />
        ))}
        <EditableRow
          label="Linked Project"
          placeholder="No project linked"
          value={event.project_label}
          disabled={disabled}
          onPress={() =>
            pickProject({
              title: 'Link Project',
              searchType: 'project',
              placeholder: 'Search by project ID, name, or client…',
            })
          }
        />
      </FormColumns>
      {disabled && <Text color="textSecondary">Event Ops permission required to edit.</Text>}
    </>
  );
}

/**
 * An event that goes to another venue begins at the same moment, which may be another hour there. Its reports go to the same
 * people, who may be the old venue's.
 */
async function tellWhatToCheck({ bubble_id, start_date, end_date, timeZone }: EventSettings): Promise<void> {
  const after = await eventSettings(bubble_id)
    .load()
    .catch(() => null);
  if (!after) return;
  const clocks = compareClocks({ start: start_date, end: end_date }, timeZone, after.timeZone);
  if (clocks) {
    showAlert(
      'Check the times',
      `That place is in another time zone: the event now runs ${clocks}. Its shifts have moved with it.`,
    );
  }
  const others = parseRecipients(after.progress_report_recipients).filter(
    (address) => !after.venueRecipients.includes(address),
  );
  if (after.use_progress_reports && others.length > 0) {
    showAlert('Check the recipients', `The event's reports still go to ${others.join(', ')}.`);
  }
}
