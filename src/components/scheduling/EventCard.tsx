/*
 * Sums up an event on a card that can be pressed as a whole. The hours come from the event's
 * shifts where known and otherwise from its own dates, and are worded in the venue's time zone.
 * computeEventAlerts supplies one or two closing lines with their severity. The small components
 * below only give icons, figures and alerts a common look.
 */
import {
  computeEventAlerts,
  formatDays,
  formatTimeRange,
  type EventAlertLine,
} from '@/api/scheduling/boards/eventAlerts';
import type { EventStaffingSummary } from '@/api/scheduling/events/events';

import { Badge } from '../basics/Badge';
import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { IconText } from '../basics/IconText';
import { Text } from '../basics/Text';
import { TouchableCard } from '../basics/TouchableCard';

interface EventCardProps {
  event: EventStaffingSummary;
  /** Shows the event's day, for a list that doesn't say it. */
  showsDay: boolean;
  onPress: () => void;
}

/** An event with its size, place and hours, and what still needs doing for it. */
export function EventCard({ event, showsDay, onPress }: EventCardProps) {
  // The city appears only beside a venue name; an event whose name is empty has no line for its
  // place.
  const { projectLabel, shiftDateCount, totalShifts, venueCity, venueName, venueTimezone } = event;
  const { line1, line2 } = computeEventAlerts(event);
  // An event may have no shift times yet, in which case its own start stands in.
  const start = event.earliestShiftStart ?? event.startDate;
  // The || also catches an empty endDate, which ?? would let through. The end then equals the
  // start, so the formatters still get two values.
  const end = event.latestShiftEnd ?? (event.endDate || start);
  const hours = formatTimeRange(start, end, venueTimezone);
  // The day is only worked out when there are hours, because both share one line and that line is
  // left out without hours.
  const day = hours && showsDay && formatDays(start, end, venueTimezone);
  return (
    <TouchableCard pressedOpacity={0.9} onPress={onPress} style={{ flexGrow: 1 }}>
      <Row gap="sm">
        <Column fill gap="sm">
          <Row gap="sm" justify="between">
            <Badge label={projectLabel ?? 'No Project'} tone={projectLabel ? 'info' : 'danger'} />
            <Row gap="md">
              {shiftDateCount > 1 && <Figure icon="calendar-outline" count={shiftDateCount} of="days" />}
              <Figure icon="people-outline" count={totalShifts} of="shifts" />
            </Row>
          </Row>
          <Text size="action" weight="semiBold" numberOfLines={2}>
            {event.eventName}
          </Text>
          {venueName !== '' && (
            <Fact icon="location-outline" text={venueCity ? `${venueCity} · ${venueName}` : venueName} />
          )}
          {hours && <Fact icon="time-outline" text={day ? `${day} · ${hours}` : hours} />}
          <Column gap={2}>
            <Alert {...line1} />
            {line2 && <Alert {...line2} />}
          </Column>
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}

/**
 * Being accessible as one element with its own label, the figure is read as "3 days" instead of a
 * bare number.
 */
function Figure({ icon, count, of }: { icon: IconName; count: number; of: string }) {
  return (
    <Row gap="xs" accessible aria-label={`${count} ${of}`}>
      <Icon name={icon} size={16} color="iconSecondary" />
      <Text size="label" weight="semiBold" color="textSecondary">
        {count}
      </Text>
    </Row>
  );
}

function Fact({ icon, text }: { icon: IconName; text: string }) {
  return (
    <IconText icon={icon} size="label" color="textSecondary">
      {text}
    </IconText>
  );
}

/**
 * The severity is passed on as the text's colour, so a new severity must also be a colour that
 * Text accepts.
 */
const Alert = ({ text, severity }: EventAlertLine) => (
  <Text size="label" weight="semiBold" color={severity}>
    {text}
  </Text>
);
