/*
 * Lets the user edit the notes of one timesheet entry and saves them in one of two ways. A shift's
 * notes are loaded by its id and saved with updateShiftNotes, while other entries start from the
 * notes in the route params and save through update of the admin timesheet context. After a save,
 * the cached entry gets the new notes and the screen goes back.
 */
import { updateShiftNotes } from '@/api/timesheets/own';
import { timesheet } from '@/api/timesheets/reads';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useForm } from '@/components/forms/useForm';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAdminTimesheet } from '@/contexts/timesheets/AdminTimesheetProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import { queries } from '@/services/data/reads';

import type { TimesheetRoutes } from '../routes';

/** Edits what a provider tells the reviewer about their hours. */
export function AdminNotesScreen({
  route: { params },
  navigation,
}: ScreenProps<TimesheetRoutes, 'AdminNotes'>) {
  const { entryId, currentNotes, category, entryType } = params;
  const field = useFocusOnOpen();
  // Built for both kinds, though only a shift loads it, because its name is also the cache key
  // that the save writes to.
  const read = timesheet(entryId);
  // The notes of running office work come from its sheet, so they aren't loaded here.
  const { data: entry } = useLoaded(entryType === 'shift' ? read : null);
  const { update } = useAdminTimesheet();
  // A loaded entry wins over the route's notes, even if its own notes are null, which then show as
  // an empty field.
  const form = useForm(
    { notes: (entry ? entry.notes : currentNotes) ?? '' },
    async (entered) => {
      const notes = (entered.notes ?? '').trim();
      // The cache is written only after this call succeeds; if it throws, the cached notes stay as
      // they were. An entry that the cache doesn't hold isn't made up from the notes alone.
      await (entryType === 'shift' ? updateShiftNotes(entryId, notes) : update(entryId, { notes }));
      // If the notes are opened again before they are loaded, the user finds what they wrote.
      queries.setQueryData<Timesheet | null>(read.name, (known) => known && { ...known, notes });
    },
    {
      failureTitle: 'Error',
      failureMessage: 'Could not save notes. Please try again.',
      draftKey: `notes of ${entryId}`,
      then: navigation.goBack,
    },
  );
  useBlockAutoReload();

  // With nothing changed, Save just closes the screen and sends no request.
  function save() {
    if (form.hasChanges) void form.save();
    else navigation.goBack();
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title="Notes"
          onBack={navigation.goBack}
          rightLabel="Save"
          rightBusy={form.isSaving}
          onRightPress={save}
        />
      }
    >
      {category && (
        <Card gap="xs">
          <SectionTitle title="Category" />
          <Text weight="semiBold">{category}</Text>
        </Card>
      )}
      <Text color="textSecondary">
        Add context for your reviewer (what you worked on, blockers, follow-ups).
      </Text>
      <FormField
        ref={field}
        label="Notes"
        hidesLabel
        multiline
        {...form.field('notes')}
        disabled={form.isSaving}
        helperText={form.isSaving ? 'Saving…' : undefined}
        placeholder="e.g. Went through the Q1 schedule conflicts with Priya and updated four shifts"
        style={{ minHeight: 200 }}
      />
    </Screen>
  );
}
