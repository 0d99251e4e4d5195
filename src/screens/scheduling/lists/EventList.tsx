import type { ReactElement } from 'react';

import type { EventStaffingSummary } from '@/api/scheduling/events/events';
import { LoadedList, type LoadedListProps } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EventCard } from '@/components/scheduling/EventCard';

import { useOpenEvent } from './useOpenEvent';

type ListProps = Omit<LoadedListProps<EventStaffingSummary>, 'keyOf' | 'renderItem' | 'columns' | 'maxWidth'>;

interface EventListProps extends ListProps {
  /** The day of all events in the list. An event's administration opens on this day. */
  defaultDate?: string;
  children?: ReactElement;
}

/** Events as cards, each of which opens its administration. */
export function EventList({ defaultDate, ...list }: EventListProps) {
  const open = useOpenEvent(defaultDate);
  return (
    <LoadedList
      {...list}
      columns={useColumns()}
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ eventId }) => eventId}
      renderItem={(event) => <EventCard event={event} showsDay={!defaultDate} onPress={() => open(event)} />}
    />
  );
}
