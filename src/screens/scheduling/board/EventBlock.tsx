/*
 * Draws one event as a card whose shifts may be spread over several pieces, so that a long event
 * can be rendered in parts. The first piece carries the heading with the counts, and every piece
 * adds its own slice of shift rows beneath. Whether the event is expanded comes from the caller,
 * and pressing the heading only reports back through onToggle. Each row works out its status in
 * the event's time zone and leads to the shift, while the patient counters lead to the event's
 * patient list.
 */
import { useNavigation } from '@react-navigation/native';
import { memo } from 'react';

import { isShiftLate, type ActiveUpcomingEvent } from '@/api/scheduling/boards/activeBoard';
import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { displayOfShiftByWords } from '@/api/scheduling/shifts/shiftStatus';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Icon } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { CardLine } from '@/components/lists/CardLine';
import { formatTimeRange24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { colors, spacing } from '@/theme/tokens';

/**
 * Extends the heading's props so that the block can pass them on unchanged as the rest of its own.
 */
interface EventBlockProps extends EventHeadingProps {
  /**
   * The time that lateness is judged by, in the form that isShiftLate takes.
   */
  now: number;
  /** The part of the event's shifts to show: the index of the first one, and how many. */
  piece: { first: number; count: number };
}

/** An event's shifts of one day, with its patients. */
export function EventBlock({ now, piece: { first, count }, ...heading }: EventBlockProps) {
  // All pieces of an event need the same isExpanded: the first one shows its rows by it, and the
  // later ones appear or vanish by it.
  const { isExpanded, event } = heading;
  const { shifts, timeZone } = event;
  // With 12 shifts, the piece { first: 5, count: 5 } ends at 10 and shows the shifts 5 to 9, so
  // the card goes on. The piece { first: 10, count: 5 } ends at 15, which slice cuts to the last
  // two shifts, and it closes the card. A collapsed event ends at 0 and has no rows.
  const end = isExpanded ? first + count : 0;
  // Only the piece with the heading is left of a collapsed event. Without this, later pieces would
  // still draw an empty card line.
  if (first > 0 && !isExpanded) return null;
  return (
    <CardLine isPiece isFirst={first === 0} isLast={!isExpanded || end >= shifts.length}>
      {first === 0 && <EventHeading {...heading} />}
      {shifts.slice(first, end).map((shift) => (
        // If the card beside this one is higher, the rows grow, so that no gap is left before the card's next piece.
        <Column key={shift.shiftId} style={{ flexGrow: end < shifts.length ? 1 : 0 }}>
          <Divider inset={0} />
          <EventShiftRow shift={shift} timeZone={timeZone} isLate={isShiftLate(shift, now)} />
        </Column>
      ))}
    </CardLine>
  );
}

interface EventHeadingProps {
  event: ActiveUpcomingEvent;
  isExpanded: boolean;
  onToggle: () => void;
}

/**
 * The toggle and the patient counters are siblings, not nested, so that opening the patient list
 * doesn't also fold the event.
 */
function EventHeading({ event, isExpanded, onToggle }: EventHeadingProps) {
  const { navigate } = useNavigation();
  // Four filled and two open shifts read "4 filled · 2 open"; without open shifts the second part
  // is left out. The patient row needs a tpc above 0, so cip and htx alone don't bring it up.
  const { eventId, eventName, venueName, projectLabel, filled, open, tpc, cip, htx } = event;
  return (
    <>
      <Touchable aria-expanded={isExpanded} onPress={onToggle} style={{ padding: spacing.md }}>
        <Row gap="sm">
          <Column fill gap="xs">
            {projectLabel && <Badge label={projectLabel} tone="info" />}
            <Text size="action" weight="semiBold" numberOfLines={2}>
              {eventName}
            </Text>
            {venueName !== '' && (
              <Text size="label" color="textSecondary" numberOfLines={2}>
                {venueName}
              </Text>
            )}
            <Text size="label" weight="semiBold" color="textSecondary">
              {`${filled} filled`}
              {open > 0 && (
                <Text size="label" weight="semiBold" color={colors.hvRed}>{` · ${open} open`}</Text>
              )}
            </Text>
          </Column>
          <Icon name={isExpanded ? 'chevron-up' : 'chevron-down'} color="iconSecondary" />
        </Row>
      </Touchable>
      {tpc > 0 && (
        <>
          <Divider inset={0} />
          <Touchable
            accessibilityLabel={`Patients: ${tpc} in all, ${cip} in care, ${htx} taken to a hospital`}
            onPress={() => navigate('PatientList', { eventId, eventName })}
            style={{ paddingHorizontal: spacing.md }}
          >
            <Row gap="sm">
              <Row fill wrap style={{ columnGap: spacing.lg }}>
                <CounterPill label="TPC" value={tpc} />
                <CounterPill label="CIP" value={cip} color="#3ECF8E" />
                <CounterPill label="HTX" value={htx} color="#ef4444" />
              </Row>
              <Icon name="chevron-forward" color="textQuiet" />
            </Row>
          </Touchable>
        </>
      )}
    </>
  );
}

function CounterPill({ label, value, color }: { label: string; value: number; color?: string }) {
  // A hook has to run on every render, so it gets a grey even when no colour was passed. That
  // result is then dropped for the normal text colour.
  const ink = useStatusInk(color ?? '#808080');
  return (
    <Row gap="xs">
      <Text size="label" color="textSecondary">
        {label}
      </Text>
      <Text weight="bold" color={color ? ink : 'textPrimary'}>
        {value}
      </Text>
    </Row>
  );
}

interface EventShiftRowProps {
  shift: AdminShift;
  /**
   * The event's zone, so that all rows of a block show their times in the same one.
   */
  timeZone: Zone;
  isLate: boolean;
}

/**
 * The row gets isLate as a boolean and not the time itself. As now moves on, memo can then skip
 * each row whose lateness, shift and zone are the same as before.
 */
const EventShiftRow = memo(function EventShiftRow({ shift, timeZone, isLate }: EventShiftRowProps) {
  const { navigate } = useNavigation();
  // A shift can be neither open nor have a provider's name. It then shows as "Unassigned", with an
  // avatar for an empty name. An empty shiftType counts as missing too, hence the || further down.
  const { shiftId, isOpen, providerName, providerPhotoUrl, shiftType, startDate, endDate } = shift;
  // The zone comes after the spread, so it wins over a field of the same name in the shift.
  const status = displayOfShiftByWords({ ...shift, timeZone });
  return (
    <Touchable
      onPress={() => navigate('AdminShiftDetail', { shiftId, providerName, providerPhotoUrl })}
      style={{ padding: spacing.md }}
    >
      <Row gap={12}>
        {isOpen ? (
          <IconDisc icon="person-add-outline" size={40} color={colors.hvRed} />
        ) : (
          <Avatar name={providerName ?? ''} photo={providerPhotoUrl} size={40} />
        )}
        <Row wrap fill justify="between" style={{ columnGap: 8, rowGap: 4 }}>
          <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 150 }}>
            <Text weight="semiBold" color={isOpen ? colors.hvRed : 'textPrimary'}>
              {isOpen ? 'Open shift' : (providerName ?? 'Unassigned')}
            </Text>
            <Text size="label" color="textSecondary">
              {`${shiftType || 'Unspecified role'} · ${formatTimeRange24(startDate, endDate, timeZone)}`}
            </Text>
          </Column>
          <Row gap="xs">
            {isLate && <Badge label="LATE" tone="danger" isFilled />}
            <Badge label={status.label} tone={status.fg} />
          </Row>
        </Row>
      </Row>
    </Touchable>
  );
});
