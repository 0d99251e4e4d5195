import type { Read } from '@/services/data/reads';
import { getShiftByIdAdmin } from '@/api/shifts/queries';
import type { Shift } from '@/api/shifts/shift';

import { fetchAdminShifts } from './adminShifts';

/** One shift as schedulers look after it. */
export interface ScheduledShift extends Shift {
  providerName?: string;
  providerPhotoUrl?: string;
  /** The provider no longer works for the firm, and somebody else has to come. */
  isProviderGone?: boolean;
  /** When the provider expects to arrive, if they have told. */
  sharedEta?: string;
}

/** Null when the shift is gone. */
export const scheduledShift = (shiftId: string): Read<ScheduledShift | null> => ({
  name: ['marketplace', 'scheduled-shift', shiftId],
  async load() {
    const [shift, [listed]] = await Promise.all([getShiftByIdAdmin(shiftId), fetchAdminShifts({ shiftId })]);
    if (!shift || !listed) return null;
    const { providerName, providerPhotoUrl, isProviderGone, sharedEta } = listed;
    return { ...shift, providerName, providerPhotoUrl, isProviderGone, sharedEta: sharedEta ?? undefined };
  },
  follows: [{ table: 'shifts', filter: `bubble_id=eq.${shiftId}` }, { table: 'shift_withdrawals' }],
});
