import { messageOf } from '@/lib/text/errorText';
import { formatDayLocally } from '@/lib/time/days';
import { isBefore } from '@/lib/time/instants';
import { dateKeyInTz, dayOfLateEnd, formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { showAlert } from '@/services/alert';
import { eventFacts } from '@/api/events/facts';
import type { EventRangePatch } from '@/api/shifts/duplication';

import { changeEventSettings } from './eventSettings';

/** Where a shift lies outside its event. */
export type OutOfRangeDirection = 'before' | 'after' | 'both';

type Instant = string | null | undefined;

/** Null for a shift inside its event, and where there is nothing to compare with. */
export function computeOutOfRangeDirection(
  shiftStart: string,
  shiftEnd: string,
  eventStart: Instant,
  eventEnd: Instant,
): OutOfRangeDirection | null {
  const isEarly = isBefore(shiftStart, eventStart);
  const isLate = isBefore(eventEnd, shiftEnd);
  if (isEarly && isLate) return 'both';
  if (isEarly) return 'before';
  return isLate ? 'after' : null;
}

const PHRASES: Record<OutOfRangeDirection, string> = {
  before: 'before the event starts',
  after: 'after the event ends',
  both: 'outside the event window',
};

interface OutOfRangeShift {
  direction: OutOfRangeDirection;
  shiftStartIso: string;
  shiftEndIso: string;
  eventStartIso?: string | null;
  eventEndIso?: string | null;
  /** The event's time zone. */
  tz?: Zone;
}

/** Asks whether to extend the event. Null if the scheduler would rather edit the shift's dates: then save nothing. */
export function promptOutOfRangeChoice(shift: OutOfRangeShift): Promise<EventRangePatch | null> {
  const { direction, shiftStartIso, shiftEndIso, eventStartIso, eventEndIso, tz } = shift;
  // On a day of the event only the times tell why the shift lies outside.
  const shiftDay = dateKeyInTz(shiftStartIso, tz);
  const isOnEventDay =
    !(eventStartIso && shiftDay < dateKeyInTz(eventStartIso, tz)) &&
    !(eventEndIso && shiftDay > dateKeyInTz(eventEndIso, tz));
  const show = (instant: string, form: 'Jan 5' | 'Mon, Jan 5' = 'Jan 5') =>
    formatDayLocally(instant, form, tz) + (isOnEventDay ? `, ${formatTime24(instant, tz)}` : '');
  const isLong = dayOfLateEnd(shiftStartIso, shiftEndIso) !== '';
  const end = isLong ? show(shiftEndIso, 'Mon, Jan 5') : isOnEventDay && formatTime24(shiftEndIso, tz);
  const shown = [show(shiftStartIso, 'Mon, Jan 5'), end].filter(Boolean).join(' – ');
  const range =
    eventStartIso && eventEndIso ? ` Event runs ${show(eventStartIso)} – ${show(eventEndIso)}.` : '';
  const patch: EventRangePatch = {
    ...(isBefore(shiftStartIso, eventStartIso) && { start_date: shiftStartIso }),
    ...(isBefore(eventEndIso, shiftEndIso) && { end_date: shiftEndIso }),
  };
  return new Promise((resolve) =>
    showAlert(
      'Shift outside event range',
      `This shift is on ${shown}, which is ${PHRASES[direction]}.${range} Save and extend the event to fit?`,
      [
        { text: 'Edit Date', style: 'cancel', onPress: () => resolve(null) },
        { text: 'Save & Extend', onPress: () => resolve(patch) },
      ],
    ),
  );
}

/** Extends the event once the shift is saved. Returns false if that failed: the scheduler must be told. */
export async function applyEventExtension(eventId: string, patch: EventRangePatch): Promise<boolean> {
  const { start_date, end_date } = patch;
  if (!start_date && !end_date) return true;
  try {
    // Somebody may have extended the event since the question was asked.
    const event = (await eventFacts([eventId])).get(eventId);
    if (!event) throw new Error('Event not found');
    const missing = {
      ...(start_date && !isBefore(event.startDate, start_date) && { start_date }),
      ...(end_date && !isBefore(end_date, event.endDate) && { end_date }),
    };
    if (Object.keys(missing).length > 0) await changeEventSettings(eventId, missing);
    return true;
  } catch (error) {
    console.warn('[Scheduling] Extending the event failed:', messageOf(error));
    return false;
  }
}
