import { useState } from 'react';

import { resubmitTimesheet } from '@/api/timesheets/own';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import type { TimesheetRoutes } from '../routes';
import { Banner } from './detail/Block';

/** Hands a rejected timesheet in again. */
export function ResubmitNoteScreen({
  route: { params },
  navigation,
}: ScreenProps<TimesheetRoutes, 'ResubmitNote'>) {
  const { entryId, rejectionReason } = params;
  const [note, setNote] = useState('');
  const [isSending, setSending] = useState(false);
  const field = useFocusOnOpen();
  const dropDraft = useDraft(`resubmission ${entryId}`, note, setNote);
  const leave = useLeaveGuard(note.trim() !== '', { onDiscard: dropDraft });
  useBlockAutoReload();

  async function submit() {
    setSending(true);
    try {
      await resubmitTimesheet(entryId, note.trim());
      dropDraft();
      // Past the timesheet, back to where it was opened.
      leave(() => navigation.pop(2));
    } catch (error) {
      showAlert('Error', explainError(error, 'Could not resubmit. Please try again.'));
    } finally {
      setSending(false);
    }
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title="Resubmit Timesheet"
          onBack={navigation.goBack}
          rightLabel="Submit"
          rightDisabled={isSending}
          onRightPress={() => void submit()}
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
