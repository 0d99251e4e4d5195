/*
 * Merges the provider's upcoming shifts and own IV appointments into one list ordered by start,
 * and draws each entry with the card for its kind. Both kinds are first brought to the shape that
 * `DayList` works with, and the original object travels along for the card. Above the list come a
 * notice if appointments failed to load, a row for each clinical note that was refused, and the
 * pinned shift.
 */
import { useNavigation } from '@react-navigation/native';

import { startOf, type HvivAppointment } from '@/api/projects/appointments';
import type { Shift } from '@/api/shifts/shift';
import { HVIVAppointmentCard } from '@/components/projects/HVIVAppointmentCard';
import { ListRow } from '@/components/lists/ListRow';
import { CurrentShiftCard } from '@/components/shifts/CurrentShiftCard';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useRefusedNotes } from '@/contexts/projects/clinicalNotes';
import { useShift } from '@/contexts/shifts/ShiftProvider';

import { DayList, type OfDay } from './DayList';
import type { CategoryProps } from './categories';
import { OwnShiftCard } from './market/OwnShiftCard';

/**
 * Holds either `shift` or `appointment`, never both. `renderShift` tells them apart by whether the
 * key `shift` is present, so an appointment entry must not carry that key, even as undefined.
 */
type Entry = OfDay & ({ shift: Shift } | { appointment: HvivAppointment });

/**
 * The spread supplies the fields that the list reads, and `shift` keeps the whole object for the
 * card and for `openShift`.
 */
const ofShift = (shift: Shift): Entry => ({ ...shift, shift });
/**
 * The appointment's id stands in as `shiftId`, and `renderShift` later passes it back as
 * `appointmentId` when the card is pressed.
 */
const ofAppointment = (appointment: HvivAppointment): Entry => ({
  shiftId: appointment.appointmentId,
  startDate: startOf(appointment),
  timeZone: null,
  appointment,
});
/**
 * Compares instants rather than text, so different offsets still sort correctly: 09:00+02:00 is
 * 07:00Z and comes before 08:00Z the same day, with a difference of -3600000.
 */
const byStart = (one: OfDay, other: OfDay) => Date.parse(one.startDate) - Date.parse(other.startDate);

/** The provider's next shifts and appointments, below the shift that they work. */
export function UpcomingCategory({
  pinned,
  upcoming,
  appointments,
  openShift,
  isRefreshing,
  refresh,
}: CategoryProps) {
  const { navigate } = useNavigation();
  const refusedNotes = useRefusedNotes();
  // While shifts load and there is no entry yet, the list gets undefined instead of an empty
  // array, so that loading isn't taken for an empty schedule. One appointment is enough to show
  // the list at once.
  const { isLoadingShift, couldNotLoadShifts, oldSince } = useShift();
  // The spread builds a new array, so `sort`, which works in place, doesn't reorder the arrays in
  // the props.
  const entries = [...upcoming.map(ofShift), ...appointments.own.map(ofAppointment)].sort(byStart);
  return (
    <DayList
      isRefreshing={isRefreshing}
      refresh={refresh}
      failed={couldNotLoadShifts}
      oldSince={oldSince ?? appointments.oldSince}
      shifts={isLoadingShift && entries.length === 0 ? undefined : entries}
      emptyTitle="No upcoming shifts scheduled."
      renderShift={(entry) =>
        'shift' in entry ? (
          <OwnShiftCard shift={entry.shift} onPress={() => openShift(entry.shift)} />
        ) : (
          <HVIVAppointmentCard
            appointment={entry.appointment}
            onPress={() => navigate('HVIVAppointmentDetail', { appointmentId: entry.shiftId })}
          />
        )
      }
    >
      {pinned || appointments.failed || refusedNotes.length > 0 ? (
        <>
          {appointments.failed && <NotLoaded {...appointments} failedTitle="IV appointments didn't load" />}
          {refusedNotes.map((appointmentId) => (
            <ListRow
              key={appointmentId}
              icon="alert-circle-outline"
              title="Clinical notes not saved"
              subtitle="They are on this phone only."
              onPress={() => navigate('HVIVAppointmentDetail', { appointmentId })}
            />
          ))}
          {pinned && <CurrentShiftCard shift={pinned} loading={false} onPress={() => openShift(pinned)} />}
        </>
      ) : undefined}
    </DayList>
  );
}
