import type { FlightSegment } from '@/api/travel/travel';
import { formatSegmentTime } from '@/api/travel/words';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

import { Part } from '../facts';

/** The flights to the event and back, and any others. */
export function Itinerary({ segments }: { segments: FlightSegment[] }) {
  const directionOf = ({ direction }: FlightSegment) => direction ?? 'outbound';
  const directions = new Set(['outbound', 'return', ...segments.map(directionOf)]);
  return [...directions].map((direction) => {
    const legs = segments.filter((leg) => directionOf(leg) === direction);
    if (legs.length === 0) return null;
    return (
      <Part key={direction} title={direction}>
        {legs
          .sort((a, b) => a.leg_order - b.leg_order)
          .map((leg, index) => (
            <Leg key={index} leg={leg} />
          ))}
      </Part>
    );
  });
}

function Leg({ leg }: { leg: FlightSegment }) {
  const flight = [leg.airline, leg.flight_number].filter(Boolean).join(' ');
  return (
    <Row gap="md" wrap justify="between" style={{ width: '100%' }}>
      <Column gap={2}>
        <Text size="action" weight="semiBold">
          {`${leg.from_airport_code ?? '?'} → ${leg.to_airport_code ?? '?'}`}
        </Text>
        {flight !== '' && (
          <Text size="label" color="textSecondary">
            {flight}
          </Text>
        )}
      </Column>
      <Column gap={2} style={{ flexShrink: 1 }}>
        <Time label="DEP" time={formatSegmentTime(leg.depart_at, leg.from_airport_tz)} />
        <Time label="ARR" time={formatSegmentTime(leg.arrive_at, leg.to_airport_tz)} />
      </Column>
    </Row>
  );
}

function Time({ label, time }: { label: string; time: string }) {
  return (
    <Row wrap gap="sm" justify="end">
      <Text size="caption" weight="semiBold" color="textSecondary">
        {label}
      </Text>
      <Text weight="medium">{time}</Text>
    </Row>
  );
}
