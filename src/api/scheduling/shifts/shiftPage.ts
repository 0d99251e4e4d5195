import type { Read } from '@/services/data/reads';
import { getShiftByIdAdmin } from '@/api/shifts/queries';
import type { Shift } from '@/api/shifts/shift';
import { resolveContractors } from '@/api/timesheets/providers';

/** One shift as schedulers look after it. */
export interface ScheduledShift extends Shift {
  providerName?: string;
  providerPhotoUrl?: string;
}

/** By its legacy id. Null when it is gone. */
export const scheduledShift = (shiftId: string): Read<ScheduledShift | null> => ({
  name: ['marketplace', 'scheduled-shift', shiftId],
  async load() {
    const shift = await getShiftByIdAdmin(shiftId);
    if (!shift?.providerId) return shift;
    const provider = (await resolveContractors([shift.providerId])).get(shift.providerId);
    return { ...shift, providerName: provider?.name, providerPhotoUrl: provider?.photoUrl ?? undefined };
  },
  follows: [{ table: 'shifts', filter: `bubble_id=eq.${shiftId}` }],
});
