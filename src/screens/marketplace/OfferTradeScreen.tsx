import { useState } from 'react';

import { offerShiftForTrade } from '@/api/marketplace/trades';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { MAX_NOTE_LENGTH } from '@/components/marketplace/forms/NoteModal';
import { OfferTradeForm, TRADE_NOTE } from '@/components/marketplace/forms/OfferTradeForm';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import type { MarketplaceRoutes } from './routes';

type Props = ScreenProps<MarketplaceRoutes, 'OfferTrade'>;

export function OfferTradeScreen({ route: { params }, navigation }: Props) {
  const { shiftId } = params;
  const { user } = useAuth();
  const { updateShift } = useShift();
  const [reason, setReason] = useState('');
  const [isBusy, setBusy] = useState(false);
  const dropDraft = useDraft(`trade offer ${shiftId}`, reason, setReason);
  const leave = useLeaveGuard(reason !== '', { onDiscard: dropDraft });

  async function submit() {
    if (!user || isBusy) return;
    setBusy(true);
    try {
      await offerShiftForTrade(user.userId, shiftId, reason.trim() || undefined);
      updateShift(shiftId, { tradeRequested: true });
      dropDraft();
      showAlert(
        'Shift Posted',
        'Your shift has been posted on the trade board. Other qualified team members can now request to cover it.',
        [{ text: 'OK', onPress: () => leave(navigation.goBack) }],
      );
    } catch (error) {
      showAlert('Error', explainError(error, 'Failed to post shift for trade. Please try again.'));
    } finally {
      setBusy(false);
    }
  }

  return (
    <OfferTradeForm
      shift={params}
      isBusy={isBusy}
      onClose={navigation.goBack}
      onSubmit={() => void submit()}
      note={
        <TextEditorRow
          label={TRADE_NOTE.label}
          icon="document-text-outline"
          value={reason}
          placeholder="Tap to add reason..."
          disabled={isBusy}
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
