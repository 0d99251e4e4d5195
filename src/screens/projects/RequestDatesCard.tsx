/*
 * Lists the days asked for in a project, each with its times and the services wanted on it. A day
 * with services can be opened and closed by a tap; one without is a plain line. The card is left
 * out altogether when there are no dates.
 */
import { useState } from 'react';

import type { ProjectDate } from '@/api/projects/projects';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { SectionCard } from '@/components/screen/SectionCard';
import { formatCalendarDay } from '@/lib/time/days';

export function RequestDatesCard({ dates }: { dates: ProjectDate[] }) {
  if (dates.length === 0) return null;
  return (
    <SectionCard title="Request Dates & Details">
      {dates.map((day) => (
        <BookedDay key={day.id} day={day} />
      ))}
    </SectionCard>
  );
}

function BookedDay({ day }: { day: ProjectDate }) {
  // Kept per day, so several days can be open at once; all start closed.
  const [isOpen, setOpen] = useState(false);
  // Empty times are dropped before joining, so a start without an end shows no dangling dash, and
  // neither gives "", which hides the line.
  const times = [day.startTime, day.endTime].filter(Boolean).join(' – ');
  // Built once for both cases: returned bare, or wrapped in the Touchable. The chevron has the
  // same condition as the tap, so it appears only where there is something to open.
  const line = (
    <Row gap="sm" style={{ minHeight: 48 }}>
      <Icon name="calendar-outline" size={18} color="iconMuted" />
      <Column fill>
        <Text weight="semiBold">{formatCalendarDay(day.date, 'Mon, Jan 5, 2026')}</Text>
        {times !== '' && (
          <Text size="label" color="textSecondary">
            {times}
          </Text>
        )}
      </Column>
      {day.services.length > 0 && (
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="textQuiet" />
      )}
    </Row>
  );
  if (day.services.length === 0) return line;
  return (
    <Column gap="sm">
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)}>
        {line}
      </Touchable>
      {isOpen &&
        day.services.map(({ id, serviceName, quantity }) => (
          <Row key={id} gap="sm" accessible style={{ paddingLeft: 26 }}>
            <Text fill>{serviceName}</Text>
            <Badge label={`×${quantity}`} />
          </Row>
        ))}
    </Column>
  );
}
