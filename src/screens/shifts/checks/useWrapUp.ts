import type { Shift } from '@/api/shifts/shift';
import { missedCheckOutOf, type MissedCheckOut } from '@/api/timesheets/missedCheckOut';
import { useShiftRoad } from '@/contexts/shifts/useShiftRoad';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { getRequiredLocation } from '@/services/location/requiredLocation';

interface WrapUpReport {
  notes: string | null;
  releasedBy: string;
}

interface Steps {
  onSaved: () => void;
  /** The provider has read how it ended. */
  onDone: () => void;
  /** It is too late to check out now: the provider has to tell when they finished. */
  onMissed: (checkOut: MissedCheckOut) => void;
}

/** Saves the wrap-up and checks the provider out. What is saved stays so when the check-out fails. */
export function useWrapUp(shift: Shift, { onSaved, onDone, onMissed }: Steps) {
  const road = useShiftRoad();
  const [isSubmitting, run] = useOneAtATime();
  const tell = (title: string, message: string) =>
    showAlert(title, message, [{ text: 'OK', onPress: onDone }]);

  async function send(report: WrapUpReport): Promise<void> {
    const { shiftId, eventName, timesheetId } = shift;
    const saved = await road.wrapUp(shiftId, report);
    if (!saved.success) {
      showAlert('Could not save wrap-up', explainError({ message: saved.error }, 'Please try again.'));
      return;
    }
    onSaved();
    const fix = await getRequiredLocation('check out');
    if (!fix) return;
    const result = await road.checkOut(shiftId, fix, timesheetId);
    if (result.success) {
      tell('Checked Out', `You've checked out from ${eventName}.\n\nYour timesheet has ended.`);
    } else if (result.errorCode === 'nudge_active') {
      await missedCheckOutOf(shift).then(onMissed, () =>
        tell(
          'Late check-out',
          result.error ?? 'Please use the late-checkout prompt to record your finish time.',
        ),
      );
    } else {
      tell(
        'Wrap-up saved, but check-out failed',
        result.error ?? 'Your wrap-up was saved. Please retry check-out from your shift card.',
      );
    }
  }

  return { isSubmitting, complete: (report: WrapUpReport) => run(() => send(report)) };
}
