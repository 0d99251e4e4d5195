import { displayOfShift } from '../../../api/scheduling/shiftStatus';
import { formatDateShort } from '../../../lib/time/time24';
import { radii, spacing } from '../../../theme/tokens';
import { Column, Row } from '../../basics/Box';
import { Icon } from '../../basics/Icon';
import { Text } from '../../basics/Text';
import { Touchable } from '../../basics/Touchable';
import { useColor } from '../../basics/useColor';
import { Pill } from '../Pill';

import { countOf, scheduledRange, type AdminShiftFacts } from './shiftFacts';
import { getShiftRoleAccent, ShiftRoleChip } from './ShiftRoleChip';
import { StatusPill } from './StatusPill';

export interface AdminShiftCardProps extends AdminShiftFacts {
  onPress?: () => void;
}

/** A shift among those that a scheduler staffs. */
export function AdminShiftCard({ onPress, ...shift }: AdminShiftCardProps) {
  const { isOpen, shiftType, providerName } = shift;
  const backgroundColor = useColor('surface');
  const borderColor = useColor('cardBorder');
  return (
    <Touchable
      onPress={onPress}
      style={[
        {
          padding: spacing.md,
          gap: 12,
          borderRadius: radii.lg,
          borderWidth: 1,
          backgroundColor,
          borderColor,
        },
        isOpen && { borderLeftWidth: 3, borderLeftColor: getShiftRoleAccent(shiftType) },
      ]}
    >
      <Row wrap align="start" justify="between" gap={12}>
        <What {...shift} />
        <When {...shift} />
      </Row>
      <Row gap="sm">
        <Icon name="person" color="textQuiet" />
        <Text fill weight="medium" color="textSecondary">
          {providerName || 'Unassigned'}
        </Text>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Touchable>
  );
}

function What({ isOpen, shiftType, eventName, venueName, facilityName, venueAddress }: AdminShiftFacts) {
  return (
    <Column gap="xs" style={{ flexGrow: 1, flexShrink: 1, flexBasis: 170 }}>
      {isOpen ? (
        <Row wrap gap="sm">
          <ShiftRoleChip role={shiftType} />
          <Row gap={6}>
            <Icon name="ellipse" size={10} color="alert" />
            <Text capitals size="label" weight="bold" color="alert">
              Open
            </Text>
          </Row>
        </Row>
      ) : (
        <Text capitals size="label" weight="bold" color="textSecondary">
          {shiftType || 'General'}
        </Text>
      )}
      <Text size="action" weight="bold" numberOfLines={1}>
        {eventName}
      </Text>
      {venueName || facilityName ? (
        <Text color="textSecondary" numberOfLines={1}>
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
  const { startDate, timeZone, pendingInterestCount, pendingTradeCount } = shift;
  const bids = pendingInterestCount ?? 0;
  const trades = pendingTradeCount ?? 0;
  return (
    <Column gap="xs" align="end" style={{ flexShrink: 1, marginLeft: 'auto' }}>
      {startDate && (
        <Text size="label" weight="semiBold" color="textSecondary">
          {formatDateShort(startDate, timeZone)}
        </Text>
      )}
      <Text weight="bold">{scheduledRange(shift)}</Text>
      {!shift.isOpen && <StatusPill {...displayOfShift(shift)} />}
      {bids > 0 && <Pill label={countOf(bids, 'bid')} color="alert" />}
      {trades > 0 && <Pill label={countOf(trades, 'trade')} color="alert" />}
      {shift.techBagRequired && <Pill icon="medkit" label="Tech Bag" color="primary" />}
    </Column>
  );
}
