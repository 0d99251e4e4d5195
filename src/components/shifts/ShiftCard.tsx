/*
 * Shows one shift as a card: its date and a state badge on top, then the event's name and lines
 * for time, place and type. Whatever the caller passes as children goes below. The card is
 * memoized, so it is drawn again only when the shift object or the children change identity;
 * children built inline are new on each render of the parent and undo that saving.
 */
import { memo, type ReactNode } from 'react';

import type { Shift } from '../../api/shifts/shift';
import { formatDateShort, formatTimeRange24 } from '../../lib/time/time24';
import { Badge, type BadgeTone } from '../basics/Badge';
import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';

/**
 * Keyed by every status a shift can have, so a status added to the type fails to compile until it
 * has a label here.
 */
const STATES: Record<Shift['status'], { label: string; tone: BadgeTone }> = {
  not_checked_in: { label: 'Scheduled', tone: 'neutral' },
  in_route: { label: 'On the way', tone: 'info' },
  checked_in: { label: 'Checked in', tone: 'success' },
  checked_out: { label: 'Completed', tone: 'neutral' },
};
const CONFIRMED = { label: 'Confirmed', tone: 'success' } as const;

interface ShiftCardProps {
  shift: Pick<
    Shift,
    | 'eventName'
    | 'startDate'
    | 'endDate'
    | 'timeZone'
    | 'venueName'
    | 'facilityName'
    | 'shiftType'
    | 'status'
    | 'confirmed'
  >;
  /** What one can do about it. */
  children?: ReactNode;
}

/** One shift at a glance, in the time of the place where it is. */
export const ShiftCard = memo(function ShiftCard({ shift, children }: ShiftCardProps) {
  const { startDate, endDate, timeZone, status, confirmed } = shift;
  // Being confirmed matters only until the provider sets out. A confirmed shift that is
  // not_checked_in shows "Confirmed" instead of "Scheduled", but once it is in_route it shows "On
  // the way", confirmed or not.
  const state = confirmed && status === 'not_checked_in' ? CONFIRMED : STATES[status];
  const place = shift.venueName ?? shift.facilityName;
  return (
    <Column background="surface" border radius="lg" pad="md" gap="md">
      <Column gap="sm">
        <Row justify="between" gap="sm">
          <Text shrink size="label" weight="semiBold" color="textQuiet">
            {formatDateShort(startDate, timeZone)}
          </Text>
          <Badge {...state} />
        </Row>
        <Text size="heading" weight="bold">
          {shift.eventName}
        </Text>
        <Column gap="xs">
          <Detail icon="time-outline" text={formatTimeRange24(startDate, endDate, timeZone)} />
          {place ? <Detail icon="location-outline" text={place} /> : null}
          {shift.shiftType ? <Detail icon="medkit-outline" text={shift.shiftType} /> : null}
        </Column>
      </Column>
      {children}
    </Column>
  );
});

function Detail({ icon, text }: { icon: IconName; text: string }) {
  return (
    <Row gap="sm">
      <Icon name={icon} size={16} color="textQuiet" />
      <Text shrink size="label" color="textSecondary">
        {text}
      </Text>
    </Row>
  );
}
