/*
 * Shows schedulers one shift as a card that can be pressed. Heading, Place and When each take the
 * same facts and pick what they need; the provider's name closes the card. Whether the shift is
 * open decides much of the look: open shifts get an accent on the left edge, a role chip and the
 * word "Open", while the others show their type as text and a status pill.
 */
import { displayOfShift } from '@/api/scheduling/shifts/shiftStatus';
import { Badge } from '@/components/basics/Badge';
import { countOf } from '@/lib/text/countOf';
import { formatDateShort } from '@/lib/time/time24';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';

import { scheduledRange, type AdminShiftFacts } from './shiftFacts';
import { getShiftRoleAccent, ShiftRoleChip } from './ShiftRoleChip';
import { StatusPill } from './StatusPill';

export interface AdminShiftCardProps extends AdminShiftFacts {
  onPress?: () => void;
}

/** The card of a shift, as schedulers see it. */
export function AdminShiftCard({ onPress, ...shift }: AdminShiftCardProps) {
  const { isOpen, shiftType, providerName } = shift;
  // The card may be stretched, for example beside a taller one. Spreading the free space between
  // its two children then keeps the provider's row at the bottom.
  return (
    <TouchableCard
      onPress={onPress}

      style={[
        { flexGrow: 1, justifyContent: 'space-between', gap: 12 },
        isOpen && { borderLeftWidth: 3, borderLeftColor: getShiftRoleAccent(shiftType) },
      ]}
    >
      <Column gap="xs">
        <Heading {...shift} />
        <Place {...shift} />
        <When {...shift} />
      </Column>
      <Row gap="sm">
        <Icon name="person" color="textQuiet" />
        <Text fill weight="medium" color="textSecondary">
          {providerName || 'Unassigned'}
        </Text>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}

/**
 * A fragment and not a column, so that the two parts become direct children of the card's upper
 * column and take their spacing from it. The event's name is held to one line, and without a start
 * the date is left out.
 */
function Heading({ isOpen, shiftType, eventName, startDate, timeZone }: AdminShiftFacts) {
  return (
    <>
      <Row wrap justify="between" gap="sm">
        {isOpen ? (
          <Row wrap gap="sm" style={{ flexShrink: 1 }}>
            <ShiftRoleChip role={shiftType} />
            <Row gap={6}>
              <Icon name="ellipse" size={10} color="alert" />
              <Text capitals size="label" weight="bold" color="alert">
                Open
              </Text>
            </Row>
          </Row>
        ) : (
          <Text shrink capitals size="label" weight="bold" color="textSecondary">
            {shiftType || 'General'}
          </Text>
        )}
        {startDate && (
          <Text size="label" weight="semiBold" color="textSecondary">
            {formatDateShort(startDate, timeZone)}
          </Text>
        )}
      </Row>
      <Text size="action" weight="bold" numberOfLines={1}>
        {eventName}
      </Text>
    </>
  );
}

/**
 * The venue comes first and the facility stands in for it when it is missing or empty. The address
 * is independent of both and can appear alone. Names and addresses are cut after two lines each.
 */
function Place({ venueName, facilityName, venueAddress }: AdminShiftFacts) {
  return (
    <Column gap="xs">
      {venueName || facilityName ? (
        <Text color="textSecondary" numberOfLines={2}>
          {venueName || facilityName}
        </Text>
      ) : null}
      {venueAddress && (
        <Text size="label" color="textQuiet" numberOfLines={2}>
          {venueAddress}
        </Text>
      )}
    </Column>
  );
}

function When(shift: AdminShiftFacts) {
  // A missing count is taken as 0, and a count of 0 gets no badge. With 2 bids and no trades, for
  // example, only the badge for bids appears.
  const bids = shift.pendingInterestCount ?? 0;
  const trades = shift.pendingTradeCount ?? 0;
  // An open shift gets no status pill, since the heading already says that it is open.
  return (
    <Row wrap gap="sm">
      <Text weight="bold">{scheduledRange(shift)}</Text>
      {!shift.isOpen && <StatusPill {...displayOfShift(shift)} />}
      {bids > 0 && <Badge label={countOf(bids, 'bid')} tone="alert" />}
      {trades > 0 && <Badge label={countOf(trades, 'trade')} tone="alert" />}
      {shift.techBagRequired && <Badge icon="medkit" label="Tech Bag" tone="primary" />}
    </Row>
  );
}
