import { useShiftRoad } from '@/contexts/shifts/useShiftRoad';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ShiftRoutes } from '../routes';
import { ReasonScreen } from './ReasonScreen';

/** Asks why somebody checks in early, and checks them in. */
export function EarlyCheckInReasonScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'EarlyCheckInReason'>) {
  const { shiftId, minutesUntilStart, lat, lng, accuracy } = params;
  const road = useShiftRoad();

  async function checkIn(earlyCheckInReason: string): Promise<string | null> {
    const fix = { latitude: lat, longitude: lng, accuracy };
    const result = await road.checkIn(shiftId, fix, { earlyCheckInReason });
    return result.success ? null : (result.error ?? 'Check-in failed. Please try again.');
  }

  return (
    <ReasonScreen
      title="Early Check-In"
      minutes={minutesUntilStart}
      word="early"
      explainer="You're checking in more than 15 minutes before shift start. Please tell us why — this gets logged on your timesheet for review."
      placeholder="e.g. Event ops asked me to report early for setup"
      submitLabel="Confirm & Check In"
      draftKey={`early check-in ${shiftId}`}
      onSubmit={checkIn}
      // Returns to the shift's page if it is open below, and opens it otherwise.
      onDone={() => navigation.popTo('EventPage', { shiftId })}
      onClose={navigation.goBack}
    />
  );
}
