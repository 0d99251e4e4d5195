/*
 * Sums up a shift in one card: its status and day, its scheduled start and end, and below a
 * divider the actual check-in and check-out or the time that remains. The schedule comes straight
 * from the shift, and only `Clocked` follows the server's time. The small functions at the end
 * turn instants into text in the event's time zone and guard against dates that can't be read. The
 * card names the shift's day once, at the top, so other times carry a day only where that one
 * would mislead.
 */
import type { ReactNode } from 'react';

import type { Shift, ShiftStatus } from '@/api/shifts/shift';
import { formatScheduledLength, formatTimeRemaining, isPastSchedule } from '@/api/shifts/worked';
import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import {
  formatBareTime24,
  formatDateShort,
  formatDateTime24Full,
  labelOfEnd,
  sameCalendarDayInTz,
} from '@/lib/time/time24';
import { useServerNow } from '@/contexts/data/useServerNow';
import { shortZoneNameAt } from '@/lib/time/zoneTime';
import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { useColor, type ColorValue } from '../basics/useColor';

/**
 * The card falls back to the `not_checked_in` entry for a status that isn't listed here, as the
 * server could send one that the type doesn't know.
 */
const STATUSES: Record<ShiftStatus, { label: string; tone: ColorValue; icon: IconName }> = {
  not_checked_in: { label: 'Not Checked In', tone: colors.hvRed, icon: 'time' },
  in_route: { label: 'En Route', tone: 'alert', icon: 'car' },
  checked_in: { label: 'Checked In', tone: 'selected', icon: 'checkmark-circle' },
  checked_out: { label: 'Checked Out', tone: 'iconMuted', icon: 'exit' },
};

type SummaryShift = Pick<
  Shift,
  'status' | 'startDate' | 'endDate' | 'timeZone' | 'clockInTime' | 'clockOutTime'
>;

/** When a shift is, and how far its provider has come with it. Times are in the event's time zone, if that is known. */
export function EventSummaryCard({ shift }: { shift: SummaryShift }) {
  const { startDate, endDate, timeZone } = shift;
  // If this comes back empty, the badge between start and end is left out.
  const length = formatScheduledLength(shift);
  return (
    <Card gap="md">
      <Row wrap justify="between" gap="sm">
        <Badge {...(STATUSES[shift.status] ?? STATUSES.not_checked_in)} />
        <Text size="label" weight="semiBold" color="textSecondary">
          {dayOf(startDate, timeZone)}
        </Text>
      </Row>
      <Row wrap justify="between" gap="sm">
        <Time caption="START" value={timeOf(startDate, timeZone)} />
        {length && (
          <Column align="center" style={{ flexGrow: 1 }}>
            <Badge isFilled label={length} tone={colors.hvRed} />
          </Column>
        )}
        <Time
          caption={labelOfEnd('END', startDate, endDate, timeZone)}
          value={timeOf(endDate, timeZone)}
          align="right"
        />
      </Row>
      <Clocked shift={shift} />
    </Card>
  );
}

interface TimeProps {
  caption: string;
  value: string;
  align?: 'left' | 'right';
}

/**
 * The automatic margin keeps a right-aligned time at the right edge, even when the row wraps and
 * it stands on a line of its own.
 */
function Time({ caption, value, align }: TimeProps) {
  return (
    <Column style={align === 'right' && { marginLeft: 'auto' }}>
      <Text size="caption" weight="semiBold" color="textQuiet" align={align}>
        {caption}
      </Text>
      <Text size="hero" weight="bold" color="textHeading" align={align}>
        {value}
      </Text>
    </Column>
  );
}

/**
 * Shows what has happened beside what was planned. A check-in after the scheduled start is tagged
 * "Late", and a check-out after the scheduled end "Extended". The caption of the check-out is
 * worked out from the check-in, or from the scheduled start if there is none, so a shift that ran
 * past midnight is judged by its real beginning.
 */
function Clocked({ shift }: { shift: SummaryShift }) {
  const { status, startDate, endDate, timeZone, clockInTime, clockOutTime } = shift;
  const isAtWork = status === 'checked_in';
  // In milliseconds: with an end at 22:00Z and the server at 20:00Z, this is 7,200,000. It turns
  // negative once the end has passed, and is NaN if the end can't be read.
  const remaining = Date.parse(endDate) - useServerNow(isAtWork);
  const borderTopColor = useColor('divider');
  // A recorded check-out ends the countdown even if the status still says `checked_in`. A negative
  // rest is still shown, and its wording is left to `formatTimeRemaining`.
  const showsRemaining = isAtWork && !clockOutTime && !Number.isNaN(remaining);
  // With nothing to show, the divider goes too. This return has to stay below the hooks, which
  // must run on each render.
  if (!clockInTime && !clockOutTime && !showsRemaining) return null;
  return (
    <Row
      wrap
      justify="between"
      align="start"
      gap="md"
      style={{ borderTopWidth: 1, borderTopColor, paddingTop: spacing.md }}
    >
      {clockInTime && (
        <Fact caption="Checked in" value={arrivalOf(clockInTime, startDate, timeZone)}>
          {isPastSchedule(clockInTime, startDate) && <Tag label="Late" color="destructive" />}
        </Fact>
      )}
      {clockOutTime ? (
        <Fact
          caption={labelOfEnd('Checked out', clockInTime ?? startDate, clockOutTime, timeZone)}
          value={timeOf(clockOutTime, timeZone)}
          isLast
        >
          {isPastSchedule(clockOutTime, endDate) && <Tag label="Extended" color="alert" />}
        </Fact>
      ) : (
        showsRemaining && <Fact caption="Time remaining" value={formatTimeRemaining(remaining)} isLast />
      )}
    </Row>
  );
}

interface FactProps {
  caption: string;
  value: string;
  /** This fact stands at the right, with its tag before the time. */
  isLast?: boolean;
  children?: ReactNode;
}

/**
 * The tag is passed as a child after the value. For the last fact the reversed row puts it to the
 * left, so the time itself ends at the card's edge.
 */
function Fact({ caption, value, isLast, children }: FactProps) {
  return (
    <Column
      gap={2}
      align={isLast ? 'end' : 'start'}
      style={[{ flexShrink: 1 }, isLast && { marginLeft: 'auto' }]}
    >
      <Text size="note" color="textQuiet" align={isLast ? 'right' : undefined}>
        {caption}
      </Text>
      <Row gap="sm" style={isLast && { flexDirection: 'row-reverse' }}>
        <Text shrink size="action" weight="semiBold">
          {value}
        </Text>
        {children}
      </Row>
    </Column>
  );
}

function Tag({ label, color }: { label: string; color: ColorValue }) {
  return (
    <Text size="note" weight="bold" color={color}>
      {label}
    </Text>
  );
}

/**
 * A dash stands in for an instant that can't be read, where formatting it could fail or give
 * nonsense.
 */
function timeOf(instant: string, timeZone: string | null): string {
  return isTime(instant) ? formatBareTime24(instant, timeZone) : '—';
}

/**
 * When the provider arrived. A reviewer may have moved the check-in to the evening before. Then its date shows too, because
 * the card names only the day of the shift.
 */
function arrivalOf(clockIn: string, start: string, timeZone: string | null): string {
  // Days are compared in the event's zone, since one instant can fall on different days in
  // different zones. If either instant can't be read, there is nothing to compare, and `timeOf`
  // shows the bare time or a dash.
  const isOtherDay = isTime(clockIn) && isTime(start) && !sameCalendarDayInTz(clockIn, start, timeZone);
  return isOtherDay ? formatDateTime24Full(clockIn, timeZone) : timeOf(clockIn, timeZone);
}

/** Such as "Wed, Dec 23 · EST". */
function dayOf(instant: string, timeZone: string | null): string {
  if (!isTime(instant)) return '';
  const day = formatDateShort(instant, timeZone);
  // The zone's name is looked up for this very instant, because it changes with daylight saving
  // time. Without a zone, "Local" takes its place.
  return `${day} · ${timeZone ? shortZoneNameAt(instant, timeZone) : 'Local'}`;
}

/**
 * `Date.parse` gives NaN for text it can't read. Testing for that, and not for a falsy number,
 * keeps the instant 0 valid.
 */
const isTime = (instant: string) => !Number.isNaN(Date.parse(instant));
