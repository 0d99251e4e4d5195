/*
 * Decides whether a shift may be saved with its chosen provider, by collecting objections and
 * letting the scheduler overrule them. With no provider, or no relevant change, it agrees without
 * a check.
 */
import { hindrancesOf } from '@/api/scheduling/shifts/staffFit';
import type { ShiftUpdateInput } from '@/api/scheduling/shifts/shiftWrites';
import type { Zone } from '@/lib/time/zoneTime';
import { ask } from '@/services/ask';

import { toShiftInput, type ShiftFormState } from './shiftForm';

/** Asks the scheduler if something speaks against the shift's provider. Only what `changes` affect is checked. */
export async function fitToStaff(
  values: ShiftFormState,
  zone: Zone,
  changes: ShiftUpdateInput = toShiftInput(values, zone),
): Promise<boolean> {
  const { staff, event } = values;
  const { shiftType, startDate, endDate } = toShiftInput(values, zone);
  // Undefined means untouched. The default for `changes` sets each field, so a new shift gets the
  // full check.
  const isNew = changes.providerId !== undefined;
  const isMoved = isNew || changes.startDate !== undefined || changes.endDate !== undefined;
  const hasOtherRole = isNew || changes.shiftType !== undefined;
  if (!staff || !(isMoved || hasOtherRole)) return true;
  // A failed check becomes an objection itself, so the scheduler is asked instead of the save
  // passing unchecked.
  const hindrances = await hindrancesOf(staff, {
    ...(hasOtherRole && { shiftType }),
    ...(isMoved && { span: { startDate, endDate } }),
    ...(isNew && { eventId: event?.id }),
  }).catch(() => [`Couldn't check whether ${staff.name} can work this shift.`]);
  return (
    hindrances.length === 0 ||
    ask('Save anyway?', hindrances.join('\n'), { yes: 'Save anyway', no: 'Go back' })
  );
}
