import type { EventPagePhase } from '@/api/shifts/eventPage';
import { isPastGrace } from '@/api/shifts/phase';
import { needsWrapUp, type Shift } from '@/api/shifts/shift';
import { canMarkEnRoute, getOnMyWayLockLabel } from '@/api/shifts/timing';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { countOf } from '@/lib/text/countOf';
import { useServerNow } from '@/contexts/data/useServerNow';
import { colors } from '@/theme/tokens';

interface ActionBarProps {
  shift: Shift;
  phase: EventPagePhase;
  actionLoading: boolean;
  /** True once most of the shift is over. */
  canCheckOut: boolean;
  /** In how many open charts of this event the provider is on the care team. */
  activeChartCount?: number;
  onMarkInRoute: () => void;
  onCheckIn: () => void;
  onCheckOut: () => void;
  onReturnToDashboard: () => void;
  /** Opens the wrap-up, which may still be missing after the check-out. */
  onWrapUp: () => void;
}

/** The next step of the shift as a single button, with a warning if the provider has open charts. */
export function ActionBar({ activeChartCount = 0, ...bar }: ActionBarProps) {
  const warnsOfCharts = bar.phase === 'active' && activeChartCount > 0;
  return (
    <>
      {warnsOfCharts && (
        <OpenCharts count={activeChartCount} isEarly={!bar.canCheckOut} isFirst={needsWrapUp(bar.shift)} />
      )}
      <MainAction {...bar} />
    </>
  );
}

interface OpenChartsProps {
  count: number;
  /** Whether a check-out would be early. The page doesn't offer that with open charts. */
  isEarly: boolean;
  /** Whether the charts must be closed before the check-out, since the shift needs a wrap-up. */
  isFirst: boolean;
}

function OpenCharts({ count, isEarly, isFirst }: OpenChartsProps) {
  const advice = isEarly
    ? `finish ${count === 1 ? 'it' : 'them'} to check out early, or ask scheduling`
    : isFirst
      ? 'all charts of the event must be discharged first'
      : 'finish after checking out';
  return (
    <Row gap="sm" justify="center">
      <Icon name="document-text" size={18} color="alert" />
      <Text shrink size="label" weight="semiBold" color="alert">
        {`${countOf(count, 'open chart')} — ${advice}`}
      </Text>
    </Row>
  );
}

function MainAction({ shift, phase, actionLoading, canCheckOut, ...on }: ActionBarProps) {
  const now = useServerNow();
  if (actionLoading) return <Working />;
  if (shift.bubbleStatus === 'Cancelled') return <Plate icon="close-circle" label="Cancelled" />;
  switch (phase) {
    case 'upcoming':
    case 'confirmed': {
      if (isPastGrace(shift, now)) return <Plate icon="time-outline" label="This shift has ended" />;
      if (canMarkEnRoute(shift, now))
        return <Button kind="go" icon="car" label="On My Way" onPress={on.onMarkInRoute} />;
      const opens = getOnMyWayLockLabel();
      return <Plate icon="time-outline" label={opens} lockedAction={`On My Way — ${opens}`} />;
    }
    case 'en_route':
      return <Button kind="done" icon="log-in" label="Check In" onPress={on.onCheckIn} />;
    case 'active':
      return canCheckOut ? (
        <Button kind="stop" icon="log-out" label="Check Out" onPress={on.onCheckOut} />
      ) : (
        <Button kind="secondary" icon="home" label="Return to Dashboard" onPress={on.onReturnToDashboard} />
      );
    case 'completed':
      return needsWrapUp(shift) ? (
        <Button kind="secondary" icon="document-text" label="Complete Wrap-Up" onPress={on.onWrapUp} />
      ) : (
        <Plate icon="checkmark-circle" label="Completed" />
      );
  }
}

function Working() {
  return (
    <Row
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel="Working"
      justify="center"
      radius="md"
      background={colors.gray[500]}
      style={{ minHeight: 56 }}
    >
      <Spinner color={colors.white} />
    </Row>
  );
}

interface PlateProps {
  icon: IconName;
  label: string;
  /** The action that isn't possible yet, for screen readers. */
  lockedAction?: string;
}

/** Takes the place of the button while there is nothing to press. */
function Plate({ icon, label, lockedAction }: PlateProps) {
  const locked = lockedAction && {
    accessible: true,
    accessibilityRole: 'button' as const,
    accessibilityLabel: lockedAction,
    'aria-disabled': true,
  };
  return (
    <Row
      {...locked}
      gap="sm"
      padX="md"
      justify="center"
      radius="md"
      border
      background="inputBackground"
      style={{ minHeight: 56 }}
    >
      <Icon name={icon} color="textQuiet" />
      <Text shrink size="action" weight="semiBold" color="textQuiet" align="center">
        {label}
      </Text>
    </Row>
  );
}
