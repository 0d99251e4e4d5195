/*
 * Shows the name, venue and date of the event that a chart belongs to. The event is loaded by its
 * id, and the card is a placeholder until the answer is there.
 */
import { formatDay } from '@/lib/time/days';
import { eventOf } from '@/api/events/facts';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';

import { Fact, Facts } from './Facts';
import { RecordCard } from './RecordCard';

export function EventCard({ eventId }: { eventId: string }) {
  const { eventTimeZone } = useChart();
  // An empty id asks for nothing, so no lookup is made for a chart without an event.
  const { data: event, failed } = useLoaded(eventId ? eventOf(eventId) : null);
  // Null and undefined differ here. Null means that there is no event to show, and the card goes
  // away, as it does after a failure. Undefined means that the answer is still to come and leads
  // to the placeholder.
  if (!eventId || failed || event === null) return null;
  if (!event) return <ComingEvent />;
  const { eventName, venueName, startDate } = event;
  return (
    <RecordCard title="Event">
      <Facts>
        <Fact label="Name" value={eventName || '—'} />
        {venueName && <Fact label="Venue" value={venueName} />}
        {startDate && <Fact label="Date" value={dayOf(startDate, eventTimeZone)} />}
      </Facts>
    </RecordCard>
  );
}

/** Keeps the card's room while the event loads, so that the patient's facts below stay where they are. */
const ComingEvent = () => (
  <RecordCard title="Event">
    <Facts>
      <Fact label="Name" value=" " />
      <Fact label="Venue" value=" " />
      <Fact label="Date" value=" " />
    </Facts>
  </RecordCard>
);

const dayOf = (start: string, zone: string | null) => formatDay(start, 'Jan 5, 2026', zone);
