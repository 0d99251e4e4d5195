import { shiftsAhead } from '@/api/shifts/activeShift';
import type { Shift } from '@/api/shifts/shift';

/** The shift that is worked or comes next, then those after it, each once. */
export function shiftList(activeShift: Shift | null, upcoming: readonly Shift[], now: number): Shift[] {
  const first = activeShift && activeShift.status !== 'checked_out' ? activeShift : null;
  const isFirst = (shift: Shift) =>
    shift.shiftId === first?.shiftId ||
    // The same shift may come a second time with another id.
    Boolean(shift.eventId && shift.eventId === first?.eventId && shift.startDate === first.startDate);
  const next = shiftsAhead(upcoming, now).filter((shift) => !isFirst(shift));
  return first ? [first, ...next] : next;
}

/** What the header tells of a shift once its card has gone up under it. */
export interface ChipFacts {
  /** The whole minutes until the shift starts, if there are 1 to 15. */
  startsIn: number | null;
  /** The whole minutes since the shift started, if the user hasn't checked in. */
  late: number | null;
}

const MINUTE_MS = 60_000;
const SOON_MINUTES = 15;

export function chipFacts(
  { startDate, status }: Pick<Shift, 'startDate' | 'status'>,
  now: number,
): ChipFacts {
  const minutes = Math.floor((Date.parse(startDate) - now) / MINUTE_MS);
  const isLate = now > Date.parse(startDate) && status !== 'checked_in' && status !== 'checked_out';
  return {
    startsIn: minutes >= 1 && minutes <= SOON_MINUTES ? minutes : null,
    late: isLate ? Math.floor((now - Date.parse(startDate)) / MINUTE_MS) : null,
  };
}
