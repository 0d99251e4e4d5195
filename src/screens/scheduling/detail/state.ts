import type { Shift } from '@/api/shifts/shift';

type Progress = Pick<Shift, 'bubbleStatus' | 'providerId' | 'clockInTime' | 'clockOutTime' | 'startDate'>;

export function isCancelled({ bubbleStatus }: Pick<Shift, 'bubbleStatus'>): boolean {
  return bubbleStatus?.toLowerCase() === 'cancelled';
}

const isOver = (shift: Progress) =>
  Boolean(shift.clockOutTime) || isCancelled(shift) || shift.bubbleStatus?.toLowerCase() === 'completed';

/** The shift has begun without its provider. */
export function isLate(shift: Progress, now: number): boolean {
  const { providerId, clockInTime, startDate } = shift;
  return Boolean(providerId) && !clockInTime && !isOver(shift) && Date.parse(startDate) < now;
}
