import {
  applyEventExtension,
  computeOutOfRangeDirection,
  promptOutOfRangeChoice,
} from '@/api/scheduling/events/eventWindow';
import type { ShiftEvent } from '@/api/shifts/assignment';
import { showAlert } from '@/services/alert';

import { toShiftInput, type ShiftFormState } from './shiftForm';

/**
 * Makes the event long enough for the shift, once the scheduler has agreed. It comes before the shift, which may arrive
 * though its answer gets lost. Null: nothing must be saved.
 */
export async function fitToEvent(
  values: ShiftFormState,
  { eventTimeZone: tz, eventStartDate: eventStartIso, eventEndDate: eventEndIso }: ShiftTimesOfEvent,
): Promise<{ isExtended: boolean } | null> {
  if (!tz) {
    showAlert(
      'Cannot save',
      "This event has no timezone set. Open the event's settings, set the venue, then try again.",
    );
    return null;
  }
  const { startDate: shiftStartIso, endDate: shiftEndIso } = toShiftInput(values, tz);
  const direction = computeOutOfRangeDirection(shiftStartIso, shiftEndIso, eventStartIso, eventEndIso);
  if (!direction) return { isExtended: true };
  const shift = { direction, shiftStartIso, shiftEndIso, eventStartIso, eventEndIso, tz };
  const patch = await promptOutOfRangeChoice(shift);
  return patch && { isExtended: await applyEventExtension(values.event!.id, patch) };
}

type ShiftTimesOfEvent = Pick<ShiftEvent, 'eventTimeZone' | 'eventStartDate' | 'eventEndDate'>;
