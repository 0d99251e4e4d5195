import { useState } from 'react';

import { shiftsOverlap } from '@/api/marketplace/eligibility';
import { claimHvivAppointment, startOf, type HvivAppointment } from '@/api/projects/appointments';
import { isOn } from '@/api/shifts/activeShift';
import type { Shift } from '@/api/shifts/shift';
import { formatEventHours } from '@/lib/time/eventTime';
import { zonedWallTimeToUtc } from '@/lib/time/zoneTime';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';

import { useShift } from '../shifts/ShiftProvider';

const HOUR_MS = 3_600_000;

/**
 * Lets a provider accept an IV appointment, after a question. `accepting` is the id of the one that is being accepted now.
 */
export function useAcceptAppointment() {
  const { upcomingShifts } = useShift();
  const [accepting, setAccepting] = useState<string | null>(null);

  async function claim(appointmentId: string) {
    setAccepting(appointmentId);
    await attempt(() => claimHvivAppointment(appointmentId), {
      failureTitle: 'Error',
      failureMessage: 'Failed to accept appointment. Please try again.',
    });
    setAccepting(null);
  }

  function accept(appointment: HvivAppointment) {
    const shift = shiftAcross(appointment, upcomingShifts);
    const overlap = shift
      ? `\n\nIt overlaps with your shift at ${shift.eventName}, ${formatEventHours(shift.startDate, shift.endDate, shift.timeZone)}.`
      : '';
    askFirst('Accept Appointment', `Accept IV appointment for ${appointment.customerName}?${overlap}`, {
      yes: 'Accept',
      then: () => claim(appointment.appointmentId),
    });
  }
  return { accept, accepting };
}

/**
 * The shift that overlaps with the appointment's hour. Nobody knows the time zone of the appointment's place, so the shift's
 * is taken.
 */
export function shiftAcross(
  appointment: Pick<HvivAppointment, 'date' | 'time'>,
  shifts: readonly Shift[],
): Shift | undefined {
  if (!appointment.date) return undefined;
  const hour = new Date(startOf(appointment));
  return shifts.find((shift) => {
    const begins = zonedWallTimeToUtc(hour, shift.timeZone);
    const ends = new Date(begins.getTime() + HOUR_MS);
    return (
      isOn(shift) &&
      shift.status !== 'checked_out' &&
      shiftsOverlap(shift.startDate, shift.endDate, begins.toISOString(), ends.toISOString())
    );
  });
}
