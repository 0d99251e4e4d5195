/*
 * Draws a greeting by time of day above two counters. It loads nothing itself: the name and the
 * counts come in as props, and only the hour is read here.
 */
import { Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { GradientSurface } from '@/components/basics/GradientSurface';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { radii, spacing } from '@/theme/tokens';

interface DashboardInfoCardProps {
  firstName: string;
  unfinishedChartCount: number;
  upcomingShiftCount: number;
}

/** Greets people who aren't at work, and counts their open charts and upcoming shifts. */
export function DashboardInfoCard({
  firstName,
  unfinishedChartCount,
  upcomingShiftCount,
}: DashboardInfoCardProps) {
  // The hour comes from the phone's clock at the time of rendering. No timer runs, so a card left
  // open changes its greeting only when something else renders it.
  return (
    <GradientSurface style={{ borderRadius: radii.lg, padding: spacing.lg, gap: spacing.md }}>
      <Text size="title" weight="bold" heading={2}>
        {`${greetingForHour(new Date().getHours())}, ${firstName}`}
      </Text>
      <Divider inset={0} />
      <CounterRow icon="clipboard-outline" thing="Open Chart" count={unfinishedChartCount} />
      <CounterRow icon="calendar-outline" thing="Upcoming Shift" count={upcomingShiftCount} />
    </GradientSurface>
  );
}

/**
 * The plural is made by adding an s, so pass a singular that allows it: 0 gives "Open Charts", 1
 * "Open Chart", 2 "Open Charts". A count of zero keeps its row but mutes it.
 */
function CounterRow({ icon, thing, count }: { icon: IconName; thing: string; count: number }) {
  const isNone = count === 0;
  return (
    <Row gap="sm">
      <Icon name={icon} color={isNone ? 'iconMuted' : 'iconPrimary'} />
      <Text fill color={isNone ? 'textQuiet' : 'textPrimary'}>
        {count === 1 ? thing : `${thing}s`}
      </Text>
      <Text weight={isNone ? 'medium' : 'bold'} color={isNone ? 'textQuiet' : 'textPrimary'}>
        {count}
      </Text>
    </Row>
  );
}

/**
 * Expects 0 to 23. Hours 0 to 11 are morning, 12 to 16 afternoon and 17 to 23 evening, so 2 at
 * night still counts as morning.
 */
export function greetingForHour(hour: number): string {
  if (hour < 12) return 'Good morning';
  return hour < 17 ? 'Good afternoon' : 'Good evening';
}
