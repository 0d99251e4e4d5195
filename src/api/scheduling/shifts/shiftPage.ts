import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';
import { getShiftByIdAdmin } from '@/api/shifts/queries';
import type { Shift } from '@/api/shifts/shift';
import { isGoneBefore, resolveContractors } from '@/api/timesheets/providers';

/** One shift as schedulers look after it. */
export interface ScheduledShift extends Shift {
  providerName?: string;
  providerPhotoUrl?: string;
  /** They were deactivated, and somebody else has to come. */
  isProviderGone?: boolean;
  /** When the provider expects to arrive, if they have told. */
  sharedEta?: string;
}

/** By its legacy id. Null when it is gone. */
export const scheduledShift = (shiftId: string): Read<ScheduledShift | null> => ({
  name: ['marketplace', 'scheduled-shift', shiftId],
  async load() {
    const shift = await getShiftByIdAdmin(shiftId);
    if (!shift?.providerId) return shift;
    const [people, sharedEta] = await Promise.all([
      resolveContractors([shift.providerId]),
      shift.status === 'in_route' ? fetchSharedEta(shiftId) : undefined,
    ]);
    const provider = people.get(shift.providerId);
    return {
      ...shift,
      providerName: provider?.name,
      providerPhotoUrl: provider?.photoUrl ?? undefined,
      isProviderGone: isGoneBefore(shift.endDate, provider),
      sharedEta,
    };
  },
  follows: [{ table: 'shifts', filter: `bubble_id=eq.${shiftId}` }, { table: 'shift_withdrawals' }],
});

/** The page shows without it too. */
async function fetchSharedEta(shiftId: string): Promise<string | undefined> {
  const { data } = await getDataClient()
    .from('shifts')
    .select('enroute_eta')
    .eq('bubble_id', shiftId)
    .maybeSingle();
  return data?.enroute_eta ?? undefined;
}
