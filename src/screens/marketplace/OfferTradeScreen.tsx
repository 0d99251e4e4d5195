import { useState } from 'react';

import { offerShiftForTrade } from '@/api/marketplace/trades';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useSave } from '@/components/forms/useSave';
import { MAX_NOTE_LENGTH } from '@/components/marketplace/forms/NoteModal';
import { OfferTradeForm, TRADE_NOTE } from '@/components/marketplace/forms/OfferTradeForm';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { MarketplaceRoutes } from './routes';

type Props = ScreenProps<MarketplaceRoutes, 'OfferTrade'>;

export function OfferTradeScreen({ route: { params }, navigation }: Props) {
  const { shiftId } = params;
  const { user } = useAuth();
  const { updateShift } = useShift();
  const [reason, setReason] = useState('');
  const { save, isSending } = useSave(
    async () => {
      if (!user) return false;
      await offerShiftForTrade(user.userId, shiftId, reason.trim() || undefined);
      updateShift(shiftId, { tradeRequested: true });
    },
    {
      entry: [reason, setReason],
      draftKey: `trade offer ${shiftId}`,
      failureTitle: 'Error',
      failureMessage: 'Failed to post shift for trade. Please try again.',
      success: () => [
        'Shift Posted',
        'Your shift has been posted on the trade board. Other qualified team members can now request to cover it.',
      ],
      then: navigation.goBack,
    },
  );

  return (
    <OfferTradeForm
      shift={params}
      isBusy={isSending}
      onClose={navigation.goBack}
      onSubmit={() => void save()}
      note={
        <TextEditorRow
          label={TRADE_NOTE.label}
          icon="document-text-outline"
          value={reason}
          placeholder="Tap to add reason..."
          disabled={isSending}
          fieldKey="notes"
          title="Reason for Trade"
          editorPlaceholder={TRADE_NOTE.placeholder}
          multiline
          maxLength={MAX_NOTE_LENGTH}
          onEdited={setReason}
        />
      }
    />
  );
}
