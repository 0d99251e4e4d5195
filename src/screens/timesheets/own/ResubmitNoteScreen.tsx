/*
 * Sends a rejected timesheet back for review with an optional note. The reason for the rejection
 * comes in through the route params and shows above the field. The note is the only state held
 * here, shared with useSave for the draft and the submission. Submit in the header calls save,
 * which sends the trimmed note together with the entry's id.
 */
import { useState } from 'react';

import { resubmitTimesheet } from '@/api/timesheets/own';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { TimesheetRoutes } from '../routes';
import { Banner } from './detail/Block';

/** Hands a rejected timesheet in again. */
export function ResubmitNoteScreen({
  route: { params },
  navigation,
}: ScreenProps<TimesheetRoutes, 'ResubmitNote'>) {
  const { entryId, rejectionReason } = params;
  const [note, setNote] = useState('');
  const field = useFocusOnOpen();
  // The note is trimmed in both places, so one of spaces alone doesn't count as a change and would
  // go out as an empty text. The draft key contains the entry's id, which keeps the drafts of
  // different timesheets apart.
  const { save, isSending } = useSave(() => resubmitTimesheet(entryId, note.trim()), {
    entry: [note, setNote],
    hasChanges: note.trim() !== '',
    draftKey: `resubmission ${entryId}`,
    failureTitle: 'Error',
    failureMessage: 'Could not resubmit. Please try again.',
    // Closes the timesheet too, and returns to the screen before it.
    then: () => navigation.pop(2),
  });
  useBlockAutoReload();

  return (
    <Screen
      header={
        <ScreenHeader
          title="Resubmit Timesheet"
          onBack={navigation.goBack}
          rightLabel="Submit"
          rightBusy={isSending}
          onRightPress={() => void save()}
        />
      }
    >
      {rejectionReason !== null && (
        <Banner icon="close-circle" color="destructive" label="Rejection reason" text={rejectionReason} />
      )}
      <Text color="textSecondary">Add an optional note to your reviewer.</Text>
      <FormField
        ref={field}
        label="Note"
        hidesLabel
        multiline
        value={note}
        onChangeText={setNote}
        disabled={isSending}
        helperText={isSending ? 'Sending…' : undefined}
        placeholder="e.g. Fixed the end time to match my clock-out"
      />
    </Screen>
  );
}
