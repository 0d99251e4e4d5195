import { useState } from 'react';

import { submitShiftRequest } from '@/api/marketplace/requests';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useSave } from '@/components/forms/useSave';
import { MAX_NOTE_LENGTH } from '@/components/marketplace/forms/NoteModal';
import { REQUEST_NOTE, RequestShiftForm } from '@/components/marketplace/forms/RequestShiftForm';
import { useShiftTrading } from '@/contexts/marketplace/useShiftTrading';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { MarketplaceRoutes } from './routes';

type Props = ScreenProps<MarketplaceRoutes, 'RequestShift'>;

export function RequestShiftScreen({ route: { params }, navigation }: Props) {
  const { shiftId, requestType, eventName, startDate, originalProviderName, eventTimeZone } = params;
  const { user } = useAuth();
  const { openShifts } = useShiftTrading();
  const [note, setNote] = useState('');
  const { save, isSending } = useSave(
    async () => {
      if (!user) return false;
      const isLast = openShifts.data?.every(
        (open) => open.userHasRequested || open.shiftId === shiftId || open.shiftBubbleId === shiftId,
      );
      await submitShiftRequest(user, {
        shiftId,
        requestType,
        notes: note.trim() || undefined,
        eventName: eventName || 'Shift',
        shiftDate: startDate || '',
        timeZone: eventTimeZone,
      });
      return { isLast };
    },
    {
      entry: [note, setNote],
      draftKey: `shift request ${shiftId}`,
      failureTitle: 'Error',
      failureMessage: 'Failed to submit request. Please try again.',
      success: () => [
        'Marked Interested',
        "You're in the pool. Scheduling will assign from interested staff. We'll notify you either way.",
      ],
      then: ({ isLast }) =>
        isLast
          ? navigation.popTo('Main', { screen: 'ShiftsTab', params: MY_RESPONSES })
          : navigation.goBack(),
    },
  );

  return (
    <RequestShiftForm
      requestType={requestType}
      shift={{ ...params, timeZone: eventTimeZone, coveredName: originalProviderName }}
      isBusy={isSending}
      onClose={navigation.goBack}
      onSubmit={() => void save()}
      note={
        <TextEditorRow
          label={REQUEST_NOTE.label}
          icon="document-text-outline"
          value={note}
          placeholder="Tap to add notes..."
          disabled={isSending}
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
