/*
 * Draws a pool's event, place, hours and notes above the panel in which a scheduler picks from its
 * bidders. The card holds no state: the group and the picking props come from the caller, and what
 * it doesn't use itself goes on to BidderPoolPanel. Small helpers turn optional fields into lines
 * that vanish when empty, and formatDateLine words the hours in the event's own time zone.
 */
import type { ApprovalGroup } from '@/api/scheduling/requests/pools';
import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import {
  formatClocks,
  formatDateShort,
  formatDateTime24WithTz,
  sameCalendarDayInTz,
} from '@/lib/time/time24';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { Text } from '../basics/Text';
import { BidderPoolPanel, type BidderPoolPanelProps } from './BidderPoolPanel';

/**
 * The omitted props can't be set through this card, so the panel runs on its defaults: several
 * picks, and its own wording for the button.
 */
interface ApprovalGroupCardProps extends Omit<
  BidderPoolPanelProps,
  'group' | 'selectionMode' | 'maxSelections' | 'assignButtonLabel'
> {
  group: ApprovalGroup;
}

/** A pool that waits for a scheduler, with its bidders. */
export function ApprovalGroupCard({ group, ...panel }: ApprovalGroupCardProps) {
  return (
    <Card gap={12}>
      <Row wrap gap="md" align="start" justify="between">
        <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 190 }}>
          <Text size="heading" weight="bold" numberOfLines={2} heading={2}>
            {group.eventName}
          </Text>
          <Line parts={[group.venueName, group.venueState]} />
          <Text weight="semiBold">{formatDateLine(group)}</Text>
          <Line parts={[group.shiftType, group.facilityName, group.unitIdentifier]} />
        </Column>
        <Column gap="sm" align="end">
          <Filled {...group} />
          {group.techBagRequired && <Badge icon="medkit" label="Tech Bag" tone="textSecondary" />}
        </Column>
      </Row>
      {group.notes ? (
        <Text color="textSecondary" numberOfLines={3} style={{ fontStyle: 'italic' }}>
          {group.notes}
        </Text>
      ) : null}
      <Divider inset={0} />
      <BidderPoolPanel group={group} {...panel} />
    </Card>
  );
}

function Line({ parts }: { parts: (string | undefined)[] }) {
  // Undefined and empty parts drop out before the join, so no stray dot is left, and a line
  // without parts isn't drawn.
  const text = parts.filter(Boolean).join(' · ');
  return text ? <Text color="textSecondary">{text}</Text> : null;
}

function Filled({ assignedCount, openingsTotal, openingsRemaining }: ApprovalGroup) {
  // The colour follows openingsRemaining and not the fraction, so both have to come from the same
  // state of the group.
  return (
    <Column
      accessible
      align="center"
      padX={12}
      padY={6}
      radius="sm"
      background={openingsRemaining === 0 ? 'success' : 'alert'}
    >
      <Text size="heading" weight="bold" color={colors.background}>
        {`${assignedCount} / ${openingsTotal}`}
      </Text>
      <Text capitals size="tiny" weight="semiBold" color={colors.background}>
        filled
      </Text>
    </Column>
  );
}

/** Such as "Tue, Mar 4, 14:00 – 22:00 EST" or, past midnight, "Mar 4, 22:00 EST → Mar 5, 06:00 EST". */
export function formatDateLine({ startDate, endDate, eventTimeZone: zone }: ApprovalGroup): string {
  // The days are compared in the event's zone. 03:00Z to 11:00Z on Mar 5 is one day in UTC, but
  // 22:00 on Mar 4 to 06:00 on Mar 5 in New York, so it takes the long form.
  return sameCalendarDayInTz(startDate, endDate, zone)
    ? `${formatDateShort(startDate, zone)}, ${formatClocks([startDate, endDate], zone)}`
    : `${formatDateTime24WithTz(startDate, zone)} → ${formatDateTime24WithTz(endDate, zone)}`;
}
