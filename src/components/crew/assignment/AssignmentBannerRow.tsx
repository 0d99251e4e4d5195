/*
 * Chooses at most one banner from the active assignment: start of shift, out of service, or none.
 * The row decides by early returns, and each banner then reads the same context for its own texts.
 * During a meal break, the banner also carries a timer.
 */
import { Badge } from '@/components/basics/Badge';
import { Button } from '@/components/basics/Button';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useServerNow } from '@/contexts/data/useServerNow';
import { colors } from '@/theme/tokens';

import { AssignmentBanner } from './AssignmentBanner';
import { mealTimer } from './mealTimer';

const AMBER = '#F5A623';

/** Says why dispatch can't send the crew's unit to a call. Nothing shows while it can, or while the unit is on a call. */
export function AssignmentBannerRow() {
  const { unitId, unitStatus, isOos, hasActiveIncident } = useActiveAssignment();
  // This check comes first, so a unit on a call gets no banner even if it counts as out of
  // service.
  if (!unitId || hasActiveIncident) return null;
  if (unitStatus === 'Start of Shift') return <StartOfShift />;
  return isOos ? <OutOfService /> : null;
}

function StartOfShift() {
  const { unitId, unitIdSearchable, requestReadyUp } = useActiveAssignment();
  return (
    <AssignmentBanner
      icon="play"
      color={colors.hvRed}
      title={`Unit ${unitIdSearchable ?? unitId}`}
      caption="START OF SHIFT"
    >
      <Button
        label="Start of Shift"
        icon="arrow-forward"
        accessibilityLabel="Start of shift"
        onPress={requestReadyUp}
      />
    </AssignmentBanner>
  );
}

function OutOfService() {
  const { unitStatus, oosReason, oosLocation, statusChangedAt } = useActiveAssignment();
  const mealSince = unitStatus === 'OOS - Meal Break' ? statusChangedAt : null;
  // A reason of "OOS - Meal Break" is shown as "Meal Break". Without a reason, the title is "Out
  // of Service".
  return (
    <AssignmentBanner
      icon="pause"
      color={AMBER}
      title={(oosReason ?? 'Out of Service').replace('OOS - ', '')}
      caption="OUT OF SERVICE"
      detail={oosLocation}
      right={mealSince && <MealTimer since={mealSince} />}
    />
  );
}

function MealTimer({ since }: { since: string }) {
  // Twenty minutes into the break the badge reads 10:00 on black. From thirty minutes on it is red
  // and counts up with a plus sign.
  const { text, isOver } = mealTimer(since, useServerNow(true, 1000));
  return <Badge isFilled label={text} tone={isOver ? colors.hvRed : '#000000'} />;
}
