import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useMayLeave } from '@/contexts/shifts/useMayLeave';
import { endOfHours, useShiftRoad } from '@/contexts/shifts/useShiftRoad';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';

import type { ShiftRoutes } from '../routes';
import { ReasonScreen } from './ReasonScreen';

const KINDS = {
  late_check_in: {
    title: 'Late Check-In',
    word: 'late',
    explainer:
      "You're checking in past your scheduled start time. Add a note explaining why — it's logged on your timesheet for review.",
    placeholder: 'e.g. Stuck in traffic on the highway',
    submitLabel: 'Confirm & Check In',
    isOptional: false,
  },
  late_check_out: {
    title: 'Late Check-Out',
    word: 'late',
    explainer:
      "You're checking out past your scheduled end time. Add a quick note for your reviewer if you want — totally optional.",
    placeholder: 'e.g. Patient handoff ran long',
    submitLabel: 'Confirm & Check Out',
    isOptional: true,
  },
  early_check_out: {
    title: 'Early Check-Out',
    word: 'early',
    explainer:
      "You're checking out before your scheduled end time. Add a quick note for your reviewer if you want — totally optional.",
    placeholder: 'e.g. Released early by event ops',
    submitLabel: 'Confirm & Check Out',
    isOptional: true,
  },
} as const;

const NUDGE_ACTIVE =
  'Your shift went past the reminder window. Tap back and try Check Out again — you’ll be asked to pick the time you actually finished.';

/** Asks why somebody checks in late, or checks out before or after the shift's end, and then checks them in or out. */
export function OffScheduleReasonScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'OffScheduleReason'>) {
  const { kind, shiftId, minutesOffSchedule, lat, lng, accuracy, timesheetId } = params;
  const isCheckIn = kind === 'late_check_in';
  const road = useShiftRoad();
  const mayLeave = useMayLeave();
  const { activeShift } = useShift();

  async function submit(reason: string): Promise<string | null> {
    if (lat === undefined || lng === undefined) return 'Location missing. Go back and try again.';
    const fix = { latitude: lat, longitude: lng, accuracy };
    if (isCheckIn) {
      const result = await road.checkIn(shiftId, fix, { lateCheckInReason: reason });
      return result.success ? null : (result.error ?? 'Check-in failed. Please try again.');
    }
    if (!(await mayLeave())) return '';
    const reasons =
      kind === 'late_check_out' ? { lateCheckOutReason: reason } : { earlyCheckOutReason: reason };
    const result = await road.checkOut(shiftId, fix, timesheetId, reasons);
    if (result.success) {
      const ended = endOfHours(result, activeShift?.timeZone);
      if (ended) showAlert('Checked Out', ended);
      return null;
    }
    if (result.errorCode === 'nudge_active') return NUDGE_ACTIVE;
    return result.error ?? 'Check-out failed. Please try again.';
  }

  return (
    <ReasonScreen
      {...KINDS[kind]}
      minutes={minutesOffSchedule}
      draftKey={`${kind} ${shiftId}`}
      onSubmit={submit}
      // A check-in returns to the shift's page if it is open below, and opens it otherwise.
      onDone={() => (isCheckIn ? navigation.popTo('EventPage', { shiftId }) : navigation.goBack())}
      onClose={navigation.goBack}
    />
  );
}
