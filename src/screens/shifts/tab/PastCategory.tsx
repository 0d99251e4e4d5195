import { getShiftCardStatus } from '@/api/shifts/lists';
import { pastShifts, type PastShift } from '@/api/shifts/reads';
import type { Shift } from '@/api/shifts/shift';
import { UpcomingShiftCard } from '@/components/shifts/UpcomingShiftCard';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

import { DayList } from './DayList';
import type { CategoryProps } from './categories';

/** The provider's past shifts, and what became of their hours. */
export function PastCategory({ pinned, openShift }: CategoryProps) {
  const { user } = useAuth();
  const { data, ...reading } = useLoaded(user ? pastShifts(user.userId) : null);
  return (
    <DayList
      {...reading}
      shifts={data?.filter(({ shiftId }) => shiftId !== pinned?.shiftId)}
      emptyTitle="No previous shifts found."
      renderShift={(shift) => <PastShiftCard shift={shift} onPress={openShift} />}
    />
  );
}

function PastShiftCard({ shift, onPress }: { shift: PastShift; onPress: (shift: Shift) => void }) {
  const { clockInTime, clockOutTime, timesheetData } = shift;
  return (
    <UpcomingShiftCard
      shiftId={shift.shiftId}
      eventName={shift.eventName}
      facilityName={shift.facilityName}
      venueName={shift.venueName || shift.locationHint || undefined}
      startTime={new Date(shift.startDate)}
      endTime={new Date(shift.endDate)}
      shiftType={shift.shiftType}
      status={getShiftCardStatus(shift, true)}
      onPress={() => onPress(shift)}
      clockInTime={clockInTime ? new Date(clockInTime) : undefined}
      clockOutTime={clockOutTime ? new Date(clockOutTime) : undefined}
      timesheetStatus={timesheetData?.status}
      timesheetNotes={timesheetData?.notes}
      approvedHours={timesheetData?.approvedHours}
      techBagRequired={shift.techBagRequired}
      timeZone={shift.timeZone}
    />
  );
}
