/*
 * Lists running events as banded cards that open the event's page. The events come from the shared
 * home reads; those that have ended and those the caller excludes are left out, and the rest stand
 * in up to two columns. Without any left, nothing is drawn.
 */
import { useNavigation } from '@react-navigation/native';

import type { SodEvent } from '@/api/home/runningEvents';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { Columns } from '@/components/screen/Columns';
import { useLoaded } from '@/contexts/data/useLoaded';
import { instantOf } from '@/lib/time/instants';
import { formatClocks } from '@/lib/time/time24';
import { useNow } from '@/lib/time/useNow';
import { colors } from '@/theme/tokens';

import { BandCard } from './BandCard';
import { useHomeReads } from './homeReads';

interface SodEventCardProps {
  /** The events of the user's own shifts, which have cards already. */
  excludeEventIds: (string | undefined)[];
}

/** Shows the running events to people who run events. */
export function SodEventCard({ excludeEventIds }: SodEventCardProps) {
  const { data } = useLoaded(useHomeReads().runningEvents);
  // The flag is false while nothing has loaded and when the list is empty, as there is then no end
  // time to compare.
  const now = useNow(Boolean(data?.length));
  // The end is compared on each render, so an event can drop out without a new read. One that ends
  // exactly now is already gone. An undefined entry among the excluded ids matches no event that
  // has an id.
  const events =
    data?.filter(
      ({ bubbleId, endDate }) => !excludeEventIds.includes(bubbleId) && instantOf(endDate) > now,
    ) ?? [];
  if (events.length === 0) return null;
  // One event takes the full width; two or more share two columns.
  return (
    <Columns most={Math.min(events.length, 2)}>
      {events.map((event) => (
        <RunningEvent key={event.bubbleId} event={event} />
      ))}
    </Columns>
  );
}

function RunningEvent({ event }: { event: SodEvent }) {
  const { navigate } = useNavigation();
  const { bubbleId: eventBubbleId, eventName } = event;
  const details = detailsOf(event);
  return (
    <Touchable
      accessibilityLabel={`SOD event active: ${eventName}`}
      onPress={() => navigate('EventPage', { eventBubbleId, eventName })}
    >
      <BandCard color={colors.hvRed} label="SOD event active">
        <Row pad="md" gap="sm">
          <Column fill gap={2}>
            <Text size="action" weight="bold">
              {eventName}
            </Text>
            {details !== '' && (
              <Text size="label" color="textSecondary">
                {details}
              </Text>
            )}
          </Column>
          <Icon name="chevron-forward" color="textQuiet" />
        </Row>
      </BandCard>
    </Touchable>
  );
}

/**
 * Joins what is known about place and time. With only a venue there is no separator, and with
 * nothing the result is an empty string, for which the card leaves the line out.
 */
function detailsOf({ venueName, startDate, endDate, timeZone }: SodEvent): string {
  // Both dates are needed for a span. If either is missing, the value is falsy and the filter
  // below drops it.
  const times = startDate && endDate && formatClocks([startDate, endDate], timeZone, '–');
  return [venueName, times].filter(Boolean).join('  ·  ');
}
