import { useState } from 'react';

import { submitShiftRequest } from '@/api/marketplace/requests';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { MAX_NOTE_LENGTH } from '@/components/marketplace/forms/NoteModal';
import { REQUEST_NOTE, RequestShiftForm } from '@/components/marketplace/forms/RequestShiftForm';
import { useShiftTrading } from '@/contexts/marketplace/useShiftTrading';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import type { MarketplaceRoutes } from './routes';

type Props = ScreenProps<MarketplaceRoutes, 'RequestShift'>;

export function RequestShiftScreen({ route: { params }, navigation }: Props) {
  const { shiftId, requestType, eventName, startDate, originalProviderName, eventTimeZone } = params;
  const { user } = useAuth();
  const { openShifts } = useShiftTrading();
  const [note, setNote] = useState('');
  const [isBusy, setBusy] = useState(false);
  const dropDraft = useDraft(`shift request ${shiftId}`, note, setNote);
  const leave = useLeaveGuard(note !== '', { onDiscard: dropDraft });

  async function submit() {
    if (!user || isBusy) return;
    setBusy(true);
    const isLast = openShifts.data?.every(
      (open) => open.userHasRequested || open.shiftId === shiftId || open.shiftBubbleId === shiftId,
    );
    try {
      await submitShiftRequest(user, {
        shiftId,
        requestType,
        notes: note.trim() || undefined,
        eventName: eventName || 'Shift',
        shiftDate: startDate || '',
      });
      dropDraft();
      showAlert(
        'Marked Interested',
        "You're in the pool. Scheduling will assign from interested staff. We'll notify you either way.",
        [
          {
            text: 'OK',
            onPress: () =>
              leave(
                isLast
                  ? () => navigation.popTo('Main', { screen: 'ShiftsTab', params: MY_RESPONSES })
                  : navigation.goBack,
              ),
          },
        ],
      );
    } catch (error) {
      showAlert('Error', explainError(error, 'Failed to submit request. Please try again.'));
    } finally {
      setBusy(false);
    }
  }

  return (
    <RequestShiftForm
      requestType={requestType}
      shift={{ ...params, timeZone: eventTimeZone, coveredName: originalProviderName }}
      isBusy={isBusy}
      onClose={navigation.goBack}
      onSubmit={() => void submit()}
      note={
        <TextEditorRow
          label={REQUEST_NOTE.label}
          icon="document-text-outline"
          value={note}
          placeholder="Tap to add notes..."
          disabled={isBusy}
          fieldKey="notes"
          title="Add a Note"
          editorPlaceholder={REQUEST_NOTE.placeholder}
          multiline
          maxLength={MAX_NOTE_LENGTH}
          onEdited={setNote}
        />
      }
    />
  );
}

const MY_RESPONSES = { initialCategory: 'my_responses' } as const;
