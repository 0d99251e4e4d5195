/*
 * Decides from a shift's status and clock times whether it is cancelled or late; late means a
 * provider is assigned but has clocked neither in nor out after the start.
 */
import type { Shift } from '@/api/shifts/shift';

type Progress = Pick<Shift, 'bubbleStatus' | 'providerId' | 'clockInTime' | 'clockOutTime' | 'startDate'>;

export function isCancelled({ bubbleStatus }: Pick<Shift, 'bubbleStatus'>): boolean {
  return bubbleStatus?.toLowerCase() === 'cancelled';
}

/** The shift has begun without its provider. */
export function isLate(shift: Progress, now: number): boolean {
  const { providerId, clockInTime, clockOutTime, bubbleStatus, startDate } = shift;
  if (!providerId || clockInTime || clockOutTime) return false;
  // A start that can't be parsed gives NaN, which is never less than now, so such a shift isn't
  // late.
  return !isCancelled(shift) && bubbleStatus?.toLowerCase() !== 'completed' && Date.parse(startDate) < now;
}
