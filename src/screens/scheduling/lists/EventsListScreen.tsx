/*
 * Shows events under a switch between all, today's and upcoming ones. The chosen filter picks a
 * query, the query's result fills both the list and the count above it, and a tap on the switch
 * starts the same path again. No default date goes to the list, so its cards show their day even
 * under 'today'.
 */
import { useState } from 'react';

import { staffedEvents, todaysEvents } from '@/api/scheduling/events/events';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { SegmentedControl } from '@/components/fields/SegmentedControl';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { forSchedulers } from '@/components/scheduling/forSchedulers';
import { countOf } from '@/lib/text/countOf';

import type { SchedulingRoutes } from '../routes';
import { EventList } from './EventList';

/**
 * Functions, so that a query is built only for the filter in use. The keys must match the options
 * of the switch below, whose value is cast to Filter without a check.
 */
const FILTERS = {
  all: () => staffedEvents(),
  today: () => todaysEvents(),
  upcoming: () => staffedEvents({ upcomingOnly: true }),
};
type Filter = keyof typeof FILTERS;

export const EventsListScreen = forSchedulers(EventsList);

function EventsList({ route, navigation }: ScreenProps<SchedulingRoutes, 'EventsList'>) {
  const { title = 'Events', filter: wanted = 'all' } = route.params ?? {};
  // The route's filter counts only for the first render. Later changes come from the switch, which
  // keeps the present filter if it reports an empty choice.
  const [filter, setFilter] = useState<Filter>(wanted);
  const { data: events, ...loaded } = useLoaded(FILTERS[filter]());
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title={title} onBack={navigation.goBack} />}
    >
      <EventList
        {...loaded}
        data={events}
        empty={
          <EmptyState icon="calendar-outline" title="No events found" message="Try adjusting your filters." />
        }
      >
        <Column gap="sm">
          <SegmentedControl
            label="Show"
            options={['all', 'today', 'upcoming']}
            displayLabels={['All', 'Today', 'Upcoming']}
            value={filter}
            onChange={(chosen) => setFilter((chosen || filter) as Filter)}
          />
          {events && <Text color="textQuiet">{`${countOf(events.length, 'event')} found`}</Text>}
        </Column>
      </EventList>
    </Screen>
  );
}
