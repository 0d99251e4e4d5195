import { useNavigation } from '@react-navigation/native';

import type { AdminShiftResponse } from '@/api/scheduling/requests/pools';
import { mayAdministerEvents, mayCorrectAttendance } from '@/api/scheduling/rights';
import type { ScheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { AdminActionTile, AdminActionTiles } from '@/components/scheduling/AdminActionTile';
import { Section } from '@/components/basics/SectionTitle';
import { useAuth } from '@/contexts/session/AuthProvider';

import { isCancelled } from './state';
import { useShiftOffice } from './useShiftOffice';

interface ShiftTilesProps {
  shift: ScheduledShift;
  /** The providers' responses. Before the shift is deleted, the user reads how many still want it. */
  responses: AdminShiftResponse[] | undefined;
}

export function ShiftTiles({ shift, responses }: ShiftTilesProps) {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  const { isBusy, cancel, resetCheckIn, showMore } = useShiftOffice(shift, responses);
  const { shiftId, eventName, startDate, providerId, providerName, timesheetId, clockInTime } = shift;
  const isOff = isCancelled(shift);
  const correctsAttendance = mayCorrectAttendance(userProfile);

  function edit() {
    const { shiftType, endDate, bubbleStatus: status } = shift;
    const known = { eventName, shiftType, status, startDate, endDate, providerId, providerName };
    navigate('EditShift', { shiftId, ...known });
  }

  return (
    <Section title="Actions">
      <AdminActionTiles>
        <AdminActionTile icon="create-outline" label="Edit" disabled={isBusy || isOff} onPress={edit} />
        <AdminActionTile
          icon="document-text-outline"
          label="Timesheet"
          accent="blue"
          disabled={!timesheetId}
          onPress={() => timesheetId && navigate('TimesheetDetail', { entryId: timesheetId })}
        />
        <AdminActionTile
          icon="close-circle-outline"
          label="Cancel"
          accent="red"
          disabled={isBusy || isOff}
          onPress={cancel}
        />
        {correctsAttendance && clockInTime && !shift.clockOutTime && (
          <AdminActionTile
            icon="arrow-undo-outline"
            label="Reset Check-In"
            accent="red"
            disabled={isBusy}
            onPress={resetCheckIn}
          />
        )}
        {correctsAttendance && providerId && providerId !== user?.userId && !clockInTime && !isOff && (
          <AdminActionTile
            icon="log-in-outline"
            label="Clock In Provider"
            disabled={isBusy}
            onPress={() =>
              navigate('ManualClockIn', {
                shiftId,
                providerId,
                providerName,
                eventName,
                timeZone: shift.timeZone,
                scheduledStart: startDate,
              })
            }
          />
        )}
        {mayAdministerEvents(userProfile) && (
          <AdminActionTile
            icon="ellipsis-horizontal"
            label="More"
            accent="blue"
            disabled={isBusy}
            onPress={showMore}
          />
        )}
      </AdminActionTiles>
    </Section>
  );
}
