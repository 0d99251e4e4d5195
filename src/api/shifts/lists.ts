import { serverTime } from '@/services/serverClock';

import { isRunning } from './activeShift';
import { isCurrentShift, isMissedCheckIn } from './phase';
import type { Shift } from './shift';

export type ShiftCardStatus =
  'checkin_available' | 'checked_in' | 'completed' | 'missed_check_in' | 'upcoming';

/** Takes the shift that the provider is working on, or should be, out of the lists: it is shown above them. */
export function partitionShiftLists<Upcoming extends Shift, Past extends Shift>(
  activeShift: Shift | null,
  upcoming: Upcoming[],
  past: Past[],
  now = serverTime(),
) {
  const pinned =
    activeShift && (isCurrentShift(activeShift, now) || isDue(activeShift, now)) ? activeShift : null;
  const isOther = ({ shiftId }: Shift) => shiftId !== pinned?.shiftId;
  return { pinned, upcoming: upcoming.filter(isOther), past: past.filter(isOther) };
}

/** Whether the shift is running and its provider hasn't ended it. Otherwise a late provider would find it in no list. */
function isDue(shift: Shift, now: number): boolean {
  return shift.status !== 'checked_out' && isRunning(shift, now);
}

export function getShiftCardStatus(shift: Shift, isPast: boolean): ShiftCardStatus {
  if (isMissedCheckIn(shift)) return 'missed_check_in';
  if (isPast || shift.status === 'checked_out') return 'completed';
  if (shift.status === 'checked_in') return 'checked_in';
  return shift.isActive ? 'checkin_available' : 'upcoming';
}
