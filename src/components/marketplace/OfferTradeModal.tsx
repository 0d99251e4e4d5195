/*
 * Shows the trade form in the note sheet. Without a shift nothing is mounted, so a note typed in
 * NoteModal is gone once the shift becomes null.
 */
import type { Shift } from '@/api/shifts/shift';

import { NoteModal, type NoteModalProps } from './forms/NoteModal';
import { OfferTradeForm, TRADE_NOTE } from './forms/OfferTradeForm';

interface OfferTradeModalProps extends NoteModalProps {
  shift: Pick<
    Shift,
    'eventName' | 'venueName' | 'facilityName' | 'locationHint' | 'startDate' | 'endDate'
  > | null;
}

export function OfferTradeModal({ shift, ...modal }: OfferTradeModalProps) {
  if (!shift) return null;
  return (
    <NoteModal {...modal} field={TRADE_NOTE}>
      {(form) => <OfferTradeForm {...form} shift={shift} />}
    </NoteModal>
  );
}
