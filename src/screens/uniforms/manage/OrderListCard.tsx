/*
 * Draws the summary of a uniform order, either inside a pressable card or bare for callers that
 * supply their own pressable frame. Everything comes from the order passed in, apart from the
 * state's abbreviation, which is looked up by its id. Parts without content, such as the planned
 * handoff or the notes, are left out instead of showing an empty row. The notice about unrefunded
 * money and the handoff text are exported as well, so other views can word them the same way.
 */
import { formatPrice } from '@/api/uniforms/amounts';
import type { PlannedHandoff, UniformOrderSummary } from '@/api/uniforms/orders';
import { getStateById } from '@/api/usStates';
import { Column, Disc, Row } from '@/components/basics/Box';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import { countOf } from '@/lib/text/countOf';
import { colors } from '@/theme/tokens';

import { StatusBadge } from '../StatusBadge';

interface OrderListCardProps {
  order: UniformOrderSummary;
  onPress: () => void;
}

/** One order as the managers' lists show it. */
export function OrderListCard({ order, onPress }: OrderListCardProps) {
  return (
    <TouchableCard onPress={onPress}>
      <OrderSummary order={order} />
    </TouchableCard>
  );
}

/**
 * Has no press handling of its own, so it can sit inside `OrderListCard` or inside a row that is
 * ticked. The total appears only above 0, and a missing customer name shows as "Unknown".
 */
export function OrderSummary({ order }: { order: UniformOrderSummary }) {
  const { orderId, status, orderTotal, notRefunded, customerName, homeStateId, lineCount, notes } = order;
  // Stays empty both without a state id and with an id that the lookup doesn't find; the disc is
  // then omitted.
  const state = homeStateId && getStateById(homeStateId)?.abbreviation;
  // An empty string means that nothing is planned, hence the comparison with '' before the
  // calendar row is drawn.
  const handoff = describeHandoff(order.handoff);
  return (
    <Column gap={6}>
      <Row wrap gap="sm" justify="between">
        <Row gap="sm">
          <Text size="action" weight="bold">{`#${orderId}`}</Text>
          {state && (
            <Disc size={28} background={colors.hvRed}>
              <Text size="caption" weight="bold" color={colors.white} allowFontScaling={false}>
                {state}
              </Text>
            </Disc>
          )}
        </Row>
        <Row wrap gap="sm">
          <StatusBadge status={status} />
          {orderTotal > 0 && <Text weight="semiBold">{formatPrice(orderTotal)}</Text>}
        </Row>
      </Row>
      <Text weight="medium">{customerName || 'Unknown'}</Text>
      <Text size="label" color="textSecondary">
        {countOf(lineCount, 'Item')}
      </Text>
      <NotRefunded cents={notRefunded} />
      {handoff !== '' && (
        <IconText icon="calendar-outline" size="label" color="alert">
          {handoff}
        </IconText>
      )}
      {notes && (
        <Text size="label" color="textSecondary" numberOfLines={1}>
          {notes}
        </Text>
      )}
    </Column>
  );
}

/** What the buyer hasn't got back: setting an order to "Cancelled" or an item to "Unavailable" refunds nothing. */
export const NotRefunded = ({ cents }: { cents: number }) =>
  cents > 0 && (
    <IconText icon="cash-outline" size="label" color="alert">
      {`Not refunded: ${formatPrice(cents)}`}
    </IconText>
  );

/** Where and when something is handed over; empty as long as that isn't planned. */
export function describeHandoff(handoff: PlannedHandoff): string {
  const { scheduledDate, shiftEventName, shiftVenueName, shiftTimeZone } = handoff;
  // The date decides: an event or venue without one still counts as not planned.
  if (!scheduledDate) return '';
  const time = formatDateTime24WithTz(scheduledDate, shiftTimeZone);
  // Missing names are dropped before joining, so no stray separators appear. With an event but no
  // venue, the result is the event, one dot and the time, which is written for the shift's time
  // zone.
  return [shiftEventName, shiftVenueName, time].filter(Boolean).join(' · ');
}
