/*
 * Compares a shift's times with its event's before a save and settles what happens to the event.
 * The form holds wall times, so they are turned into UTC instants by the event's zone first, and
 * without a zone nothing can be compared.
 */
import { computeOutOfRangeDirection, promptOutOfRangeChoice } from '@/api/scheduling/events/eventWindow';
import type { ShiftEvent } from '@/api/shifts/assignment';
import type { EventRangePatch } from '@/api/shifts/duplication';
import { showAlert } from '@/services/alert';

import { toShiftInput, type ShiftFormState } from './shiftForm';

/** Asks whether to extend the event if the shift lies outside. Null if the shift must not be saved. */
export async function fitToEvent(
  values: ShiftFormState,
  { eventTimeZone: tz, eventStartDate: eventStartIso, eventEndDate: eventEndIso }: ShiftTimesOfEvent,
): Promise<EventRangePatch | null> {
  if (!tz) {
    showAlert(
      'Cannot save',
      "This event has no timezone set. Open the event's settings, set the venue, then try again.",
    );
    return null;
  }
  const { startDate: shiftStartIso, endDate: shiftEndIso } = toShiftInput(values, tz);
  const direction = computeOutOfRangeDirection(shiftStartIso, shiftEndIso, eventStartIso, eventEndIso);
  // An empty patch lets the save go on with the event unchanged, whereas null would stop it.
  if (!direction) return {};
  return promptOutOfRangeChoice({ direction, shiftStartIso, shiftEndIso, eventStartIso, eventEndIso, tz });
}

type ShiftTimesOfEvent = Pick<ShiftEvent, 'eventTimeZone' | 'eventStartDate' | 'eventEndDate'>;
