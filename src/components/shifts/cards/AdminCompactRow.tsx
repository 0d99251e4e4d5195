/*
 * Draws a shift as a compact row for schedulers: who works it on the left, and on the right its
 * times above pills for pending interest, pending trades and status. The row has two modes.
 * Normally a tap opens it like a button; when selectable, it gains a box with a checkmark and
 * presents itself as a checkbox. It keeps no selection of its own, so the parent must change
 * selected in answer to onPress. Open shifts look different throughout, with a border in the
 * role's accent and a role chip in place of a person.
 */
import { displayOfShiftByWords } from '@/api/scheduling/shifts/shiftStatus';
import { dayOfLateEnd, formatTime24, formatTime24WithTz } from '@/lib/time/time24';
import { foreignZoneNameAt } from '@/lib/time/zoneTime';
import { colors, radii, spacing } from '@/theme/tokens';
import { Avatar } from '@/components/basics/Avatar';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';

import { PendingActivityPill } from './PendingActivityPill';
import { scheduledRange, type AdminShiftFacts } from './shiftFacts';
import { getShiftRoleAccent, ShiftRoleChip } from './ShiftRoleChip';
import { StatusPill } from './StatusPill';

/** A provider isn't late within the first minute of the shift. */
const LATE_AFTER_MS = 60_000;

export interface AdminCompactRowProps extends AdminShiftFacts {
  onPress?: () => void;
  /** Several shifts are being selected, and a tap selects this one. */
  selectable?: boolean;
  /**
   * Leaving it out counts as not selected: the row then reports itself as unchecked, not as having
   * no state.
   */
  selected?: boolean;
}

/** A shift in a long list of one event. */
export function AdminCompactRow({ onPress, selectable, selected, ...shift }: AdminCompactRowProps) {
  const borderColor = useColor('cardBorder');
  // Compared in lower case, so "Unpublished" matches too. Drafts are faded to 0.6, except while
  // selecting, when they are as clear as the other rows.
  const isDraft = shift.status?.toLowerCase() === 'unpublished';
  // In the style for open shifts the left border's width and colour take precedence over the
  // general ones, giving a border of 1 with a thicker, coloured edge of 3.
  return (
    <Touchable
      accessibilityRole={selectable ? 'checkbox' : 'button'}
      aria-checked={selectable ? selected === true : undefined}
      onPress={onPress}
      style={[
        { padding: 12, minHeight: 64, opacity: isDraft && !selectable ? 0.6 : 1 },
        shift.isOpen && {
          borderWidth: 1,
          borderColor,
          borderRadius: radii.sm,
          borderLeftWidth: 3,
          borderLeftColor: getShiftRoleAccent(shift.shiftType),
        },
      ]}
    >
      <Row gap={12}>
        {selectable && (
          <Column
            center
            border={selected ? colors.hvRed : 'inputBorder'}
            background={selected ? colors.hvRed : undefined}
            style={{ width: 24, height: 24, borderRadius: 6 }}
          >
            {selected && <Icon name="checkmark" size={18} color={colors.white} />}
          </Column>
        )}
        <Row wrap fill justify="between" gap="sm">
          <Who {...shift} />
          <Column gap="xs" align="end" style={{ flexShrink: 1, marginLeft: 'auto' }}>
            <Times {...shift} />
            <Row wrap justify="end" gap="xs">
              <PendingActivityPill kind="interest" count={shift.pendingInterestCount} />
              <PendingActivityPill kind="trade" count={shift.pendingTradeCount} />
              <StatusPill {...displayOfShiftByWords(shift)} />
            </Row>
          </Column>
        </Row>
      </Row>
    </Touchable>
  );
}

/**
 * For an open shift the role is the main thing and the facility follows it; filtering the parts
 * avoids a dangling dot, so without a facility the line reads just "Open shift". For the rest, a
 * missing or empty name shows as "Unassigned".
 */
function Who({ isOpen, shiftType, facilityName, providerName, providerPhotoUrl }: AdminShiftFacts) {
  return (
    <Row gap="sm" style={{ flexGrow: 1, flexShrink: 1, flexBasis: 120 }}>
      {isOpen ? (
        <Disc size={40} border="inputBorder">
          <Icon name="person-add-outline" color="textQuiet" />
        </Disc>
      ) : (
        <Avatar size={40} name={providerName ?? ''} photo={providerPhotoUrl} />
      )}
      <Column fill gap={2} align="start">
        {isOpen ? (
          <>
            <ShiftRoleChip role={shiftType} />
            <Text size="label" color="textSecondary">
              {['Open shift', facilityName].filter(Boolean).join(' · ')}
            </Text>
          </>
        ) : (
          <>
            <Text weight="semiBold">{providerName || 'Unassigned'}</Text>
            <Text size="label" color="textSecondary">
              {shiftType || 'Unspecified role'}
            </Text>
          </>
        )}
      </Column>
    </Row>
  );
}

function Times(shift: AdminShiftFacts) {
  const { clockInTime, clockOutTime, startDate, timeZone } = shift;
  // Actual times replace the scheduled ones only when both are there. Somebody who has clocked in
  // but not yet out still shows the scheduled range.
  if (!clockInTime || !clockOutTime) return <Text weight="semiBold">{scheduledRange(shift)}</Text>;
  const day = dayOfLateEnd(clockInTime, clockOutTime, timeZone);
  // The zone is written only after the end, so it appears once for the pair and only when
  // foreignZoneNameAt has a name for it.
  const formatEnd = foreignZoneNameAt(clockOutTime, timeZone) ? formatTime24WithTz : formatTime24;
  // Exactly a minute isn't late yet: for a start at 08:00:00, clocking in at 08:01:00 is on time
  // and at 08:01:01 late. With no start, or one that can't be parsed, the comparison is false and
  // nobody is marked late.
  const isLate = startDate ? Date.parse(clockInTime) - Date.parse(startDate) > LATE_AFTER_MS : false;
  return (
    <Column align="end" style={{ marginBottom: spacing.xs }}>
      <Text weight="semiBold" color={isLate ? 'destructive' : 'textPrimary'}>
        {formatTime24(clockInTime, timeZone)}
        {isLate && ' ·  late'}
      </Text>
      <Text weight="semiBold">{`– ${day && `${day}, `}${formatEnd(clockOutTime, timeZone)}`}</Text>
    </Column>
  );
}
