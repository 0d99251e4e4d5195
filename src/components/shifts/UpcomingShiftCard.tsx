/*
 * Draws a shift's card from plain props, in two parts. The upper part is one large touch target
 * with the header, the trade banner, the scheduled times and, for a shift that is over, the actual
 * times and the timesheet. Below it comes at most one extra block, chosen by status: attendance
 * for an upcoming shift or the check-in button when that is available. Both sets of times go
 * through the same Times component, so they treat time zones and invalid dates alike.
 */
import type { ReactNode } from 'react';

import type { ShiftCardStatus } from '@/api/shifts/lists';
import { Badge } from '@/components/basics/Badge';
import { countOf } from '@/lib/text/countOf';
import { formatLength } from '@/lib/time/relativeTime';
import { formatTime24, labelOfEnd } from '@/lib/time/time24';
import { foreignZoneNameAt } from '@/lib/time/zoneTime';
import { colors, radii, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { Divider } from '../basics/Divider';
import { GradientSurface } from '../basics/GradientSurface';
import { Icon } from '../basics/Icon';
import { IconText } from '../basics/IconText';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';

/**
 * Takes in the props of Attendance and Timesheet, so the card can spread what it was given into
 * those parts without naming each field.
 */
interface UpcomingShiftCardProps extends AttendanceProps, TimesheetProps {
  shiftId: string;
  eventName: string;
  facilityName: string;
  venueName?: string;
  startTime: Date;
  endTime: Date;
  shiftType: string;
  status: ShiftCardStatus;
  onPress: () => void;
  onCheckIn?: () => void;
  clockInTime?: Date;
  clockOutTime?: Date;
  tradePosted?: boolean;
  tradeRequestCount?: number;
  techBagRequired?: boolean;
  /** The event's time zone. Without it, times are in that of the device. */
  timeZone?: string | null;
}

/** A shift at a glance: when it is and, once it is over, what became of it. The card itself loads and stores nothing. */
export function UpcomingShiftCard({ status, onPress, onCheckIn, ...shift }: UpcomingShiftCardProps) {
  const { startTime, endTime, clockInTime, clockOutTime, timeZone } = shift;
  const borderColor = useColor('cardBorder');
  // A missed check-in counts as over as well. It may have no clock-in time, in which case the
  // actual times are left out while the timesheet can still appear.
  const isOver = status === 'completed' || status === 'missed_check_in';
  // The buttons for checking in and confirming lie outside the Touchable, so that pressing them
  // doesn't also open the card through onPress. Check-in needs both the right status and a
  // handler; without onCheckIn the button isn't drawn.
  return (
    <GradientSurface style={{ borderWidth: 1, borderColor, borderRadius: radii.lg, overflow: 'hidden' }}>
      <Touchable onPress={onPress} style={{ padding: spacing.md, gap: spacing.md }}>
        <Header {...shift} />
        {shift.tradePosted && <TradeBanner requests={shift.tradeRequestCount ?? 0} />}
        <Times caption="Scheduled" first={['Start', startTime]} last={['End', endTime]} timeZone={timeZone} />
        {isOver && clockInTime && (
          <Times
            caption="Actual"
            first={['Clock In', clockInTime]}
            last={clockOutTime && ['Clock Out', clockOutTime]}
            timeZone={timeZone}
            color="success"
          />
        )}
        {isOver && shift.timesheetStatus && <Timesheet {...shift} />}
      </Touchable>
      {status === 'upcoming' && <Attendance {...shift} />}
      {status === 'checkin_available' && onCheckIn && (
        <Below>
          <Button icon="person-add" label="Check in" onPress={onCheckIn} />
        </Below>
      )}
    </GradientSurface>
  );
}

type HeaderProps = Pick<
  UpcomingShiftCardProps,
  'eventName' | 'venueName' | 'facilityName' | 'shiftType' | 'techBagRequired'
>;

/**
 * The facility's name stands in when the venue's is missing or empty.
 */
function Header({ eventName, venueName, facilityName, shiftType, techBagRequired }: HeaderProps) {
  return (
    <Column gap="sm">
      <Text size="heading" weight="bold">
        {eventName}
      </Text>
      <Row wrap justify="between" gap="sm">
        <IconText icon="location" size="label" color="textSecondary">
          {venueName || facilityName}
        </IconText>
        <Row wrap gap="sm">
          {techBagRequired && <Badge icon="medkit" label="Tech Bag" tone="primary" />}
          {shiftType ? <Badge capitals label={shiftType} tone={colors.hvRed} /> : null}
        </Row>
      </Row>
    </Column>
  );
}

/**
 * The explicit comparison matters: with "requests &&" a count of 0 would itself be rendered, and
 * React Native doesn't allow a bare number outside a text element.
 */
function TradeBanner({ requests }: { requests: number }) {
  return (
    <Row wrap gap="sm">
      <Badge icon="swap-horizontal" label="Posted for Trade" tone="alert" />
      {requests > 0 && <Badge label={countOf(requests, 'request')} tone="alert" />}
    </Row>
  );
}

interface AttendanceProps {
  confirmed?: boolean;
  onConfirm?: () => void;
  showConfirmButton?: boolean;
  /** Shown while it is too early to confirm the shift. */
  preConfirmLabel?: string | null;
}

/**
 * The cases are tried in order and the first that fits wins: confirmed, then ready to confirm,
 * then too early. A confirmed shift therefore never shows the button, even if showConfirmButton is
 * still true.
 */
function Attendance({ confirmed, onConfirm, showConfirmButton, preConfirmLabel }: AttendanceProps) {
  if (confirmed) {
    return (
      <Below>
        <Row>
          <Badge icon="checkmark-circle" label="Confirmed" tone="success" />
        </Row>
      </Below>
    );
  }
  if (showConfirmButton && onConfirm) {
    return (
      <Below>
        <Button kind="go" icon="checkmark-circle" label="Confirm Attendance" onPress={onConfirm} />
      </Below>
    );
  }
  // Neither confirmed nor confirmable, and no hint to give: nothing is drawn, not even the padding
  // of Below.
  if (!preConfirmLabel) return null;
  return (
    <Below>
      <Text size="label" color="textQuiet" style={{ fontStyle: 'italic' }}>
        {preConfirmLabel}
      </Text>
    </Below>
  );
}

/**
 * No padding on top, since the touch target above already ends with its own.
 */
const Below = ({ children }: { children: ReactNode }) => (
  <Column pad="md" style={{ paddingTop: 0 }}>
    {children}
  </Column>
);

type NamedTime = [label: string, time: Date];

/**
 * Setting a color also draws a divider above the block, which is how the actual times are set
 * apart from the scheduled ones. Without last, only the first time is shown, with no arrow or
 * length, as for somebody who clocked in but not out.
 */
interface TimesProps {
  caption: string;
  first: NamedTime;
  last?: NamedTime;
  timeZone?: string | null;
  color?: ColorValue;
}

function Times({ caption, first, last, timeZone, color }: TimesProps) {
  // An invalid Date is still an object and passes any check for presence; only its time, NaN,
  // gives it away.
  const isKnown = (time: Date) => !Number.isNaN(time.getTime());
  // Each time is checked by itself, so an invalid end shows as --:-- while a valid start keeps its
  // time.
  const timeOf = (time: Date) => (isKnown(time) ? formatTime24(time, timeZone) : '--:--');
  // The zone is looked up at the moment of the first time, and only if that is valid. When there
  // is a name to show, it follows the caption after a dot; otherwise the caption stands alone.
  const zoneName = isKnown(first[1]) && foreignZoneNameAt(first[1], timeZone);
  return (
    <Column gap="xs">
      {color && <Divider inset={0} />}
      <Text capitals size="caption" weight="semiBold" color="textQuiet">
        {zoneName ? `${caption} · ${zoneName}` : caption}
      </Text>
      <Row wrap justify="between" gap="sm">
        <Time label={first[0]} value={timeOf(first[1])} color={color} />
        {last && (
          <>
            <Row gap="xs" justify="center" style={{ flexGrow: 1 }}>
              <Icon name="arrow-forward" size={16} color="textQuiet" />
              <Text size="label" color="textSecondary">
                {formatLength(first[1], last[1])}
              </Text>
            </Row>
            <Time
              label={labelOfEnd(last[0], first[1], last[1], timeZone)}
              value={timeOf(last[1])}
              color={color}
              align="right"
            />
          </>
        )}
      </Row>
    </Column>
  );
}

interface TimeProps {
  label: string;
  value: string;
  color?: ColorValue;
  align?: 'right';
}

/**
 * As the second of the pair, a time gets align="right", which aligns its text and also moves the
 * whole column to the right edge if the row wraps.
 */
function Time({ label, value, color, align }: TimeProps) {
  return (
    <Column style={align && { marginLeft: 'auto' }}>
      <Text size="note" color="textQuiet" align={align}>
        {label}
      </Text>
      <Text size="title" weight="bold" color={color} align={align}>
        {value}
      </Text>
    </Column>
  );
}

interface TimesheetProps {
  timesheetStatus?: string;
  timesheetNotes?: string;
  approvedHours?: number;
}

/**
 * The match is exact, capitals included: "Approved" is green-toned success, whereas "approved" or
 * any other status falls back to textSecondary. Partial makes the compiler insist on that
 * fallback.
 */
const TIMESHEET_COLORS: Partial<Record<string, ColorValue>> = { Approved: 'success', Rejected: 'error' };

/**
 * Hours are compared with undefined so that zero approved hours still show, as "Approved: 0.00h";
 * 7.5 becomes "Approved: 7.50h". The notes are cut after two lines to keep the card short.
 */
function Timesheet({ timesheetStatus = '', timesheetNotes, approvedHours }: TimesheetProps) {
  return (
    <Column gap="sm">
      <Divider inset={0} />
      <Row wrap justify="between" gap="sm">
        <Text size="label" weight="semiBold" color="textSecondary">
          Timesheet
        </Text>
        <Badge label={timesheetStatus} tone={TIMESHEET_COLORS[timesheetStatus] ?? 'textSecondary'} />
      </Row>
      {approvedHours !== undefined && <Text size="label">{`Approved: ${approvedHours.toFixed(2)}h`}</Text>}
      {timesheetNotes ? (
        <Text size="label" color="textQuiet" numberOfLines={2} style={{ fontStyle: 'italic' }}>
          {timesheetNotes}
        </Text>
      ) : null}
    </Column>
  );
}
