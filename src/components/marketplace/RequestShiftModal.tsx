/*
 * Shows the request form in the note sheet, for an open shift or one from the trade board, and
 * nothing while no shift is chosen.
 */
import type { OpenShift } from '@/api/marketplace/openShifts';
import type { ShiftRequestType } from '@/api/marketplace/requests';
import type { TradeBoardShift } from '@/api/marketplace/trades';

import { NoteModal, type NoteModalProps } from './forms/NoteModal';
import { REQUEST_NOTE, RequestShiftForm } from './forms/RequestShiftForm';

interface RequestShiftModalProps extends NoteModalProps {
  shift: OpenShift | TradeBoardShift | null;
  requestType: ShiftRequestType;
}

export function RequestShiftModal({ shift, requestType, ...modal }: RequestShiftModalProps) {
  if (!shift) return null;
  // The two kinds name their zone differently, and the form reads only `timeZone`. The test is for
  // the key, so an open shift whose zone is null keeps null.
  const timeZone = 'timeZone' in shift ? shift.timeZone : shift.eventTimeZone;
  const coveredName = 'originalProviderName' in shift ? shift.originalProviderName : undefined;
  return (
    <NoteModal {...modal} field={REQUEST_NOTE}>
      {(form) => (
        <RequestShiftForm {...form} requestType={requestType} shift={{ ...shift, timeZone, coveredName }} />
      )}
    </NoteModal>
  );
}
