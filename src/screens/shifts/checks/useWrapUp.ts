import type { Shift } from '@/api/shifts/shift';
import { missedCheckOutOf, type MissedCheckOut } from '@/api/timesheets/missedCheckOut';
import { checkedOutFrom, endOfHours, useShiftRoad, type ShiftRoad } from '@/contexts/shifts/useShiftRoad';
import { explainError } from '@/lib/text/errorText';
import { getRequiredLocation } from '@/services/location/requiredLocation';

export interface WrapUpReport {
  notes: string;
  releasedBy: string;
}

/** What follows after the wrap-up was saved. It stays saved even if the check-out fails. */
export type WrapUpEnd =
  | { step: 'leave'; after?: [title: string, message: string] }
  /** The phone's position isn't known, so the provider has to try again. */
  | { step: 'stay' }
  /** It is too late to check out now: the provider has to tell when they finished. */
  | { step: 'enter off-time'; checkOut: MissedCheckOut };

/** Saves the wrap-up, and checks the provider out unless `isOut`. */
export function useWrapUp(shift: Shift, isOut: boolean) {
  const road = useShiftRoad();
  return async ({ notes, releasedBy }: WrapUpReport): Promise<WrapUpEnd> => {
    const report = { notes: notes.trim() || null, releasedBy: releasedBy.trim() };
    const saved = await road.wrapUp(shift.shiftId, report);
    if (!saved.success) {
      const { error: message, cause } = saved;
      throw new Error(explainError({ message }, 'Please try again.'), { cause });
    }
    return isOut ? { step: 'leave' } : checkOut(road, shift);
  };
}

async function checkOut(road: ShiftRoad, shift: Shift): Promise<WrapUpEnd> {
  const { shiftId, eventName, timesheetId } = shift;
  const fix = await getRequiredLocation('check out');
  if (!fix) return { step: 'stay' };
  const result = await road.checkOut(shiftId, fix, timesheetId);
  const leave = (title: string, message: string): WrapUpEnd => ({ step: 'leave', after: [title, message] });
  if (result.success) {
    return leave('Checked Out', checkedOutFrom(eventName, endOfHours(result, shift.timeZone)));
  }
  if (result.errorCode === 'nudge_active') {
    return missedCheckOutOf(shift).then(
      (missed) => ({ step: 'enter off-time', checkOut: missed }),
      () =>
        leave(
          'Late check-out',
          result.error ?? 'Please use the late-checkout prompt to record your finish time.',
        ),
    );
  }
  return leave(
    'Wrap-up saved, but check-out failed',
    result.error ?? 'Your wrap-up was saved. Please retry check-out from your shift card.',
  );
}
