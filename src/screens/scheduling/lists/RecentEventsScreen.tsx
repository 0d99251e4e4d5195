/*
 * Lists recently active events in one of two orders. The order in state is sent with the query, so
 * a switch asks for another result instead of sorting the rows at hand. The same order picks the
 * words behind the count, which keeps the caption in step with the switch.
 */
import { useState } from 'react';

import { recentEvents } from '@/api/scheduling/events/events';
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
 * The keys are what the query takes as its order and what the switch offers; the values are only
 * caption text. With 'modified', the caption ends in "— most recently edited".
 */
const ORDERS = { created: 'newest first', modified: 'most recently edited' };
type Order = keyof typeof ORDERS;

/** The events that were created or changed last. */
export const RecentEventsScreen = forSchedulers(RecentEvents);

/**
 * A hoisted function declaration, which is why the export above can already wrap it. As a const it
 * would not be initialized at that point, and loading the module would throw.
 */
function RecentEvents({ navigation }: ScreenProps<SchedulingRoutes, 'RecentEvents'>) {
  const [order, setOrder] = useState<Order>('created');
  // The caption needs at least one event, so it is absent both before the data arrives and when
  // the list is empty.
  const { data: events, ...loaded } = useLoaded(recentEvents(order));
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Recently Active Events" onBack={navigation.goBack} />}
    >
      <EventList
        {...loaded}
        data={events}
        empty={
          <EmptyState
            icon="time-outline"
            title="No events yet"
            message="Newly created or edited events will show up here."
          />
        }
      >
        <Column gap="sm">
          <SegmentedControl
            label="Sort by"
            options={['created', 'modified']}
            displayLabels={['Newest', 'Recent activity']}
            value={order}
            onChange={(chosen) => setOrder((chosen || order) as Order)}
          />
          {events && events.length > 0 && (
            <Text color="textQuiet">{`${countOf(events.length, 'event')} — ${ORDERS[order]}`}</Text>
          )}
        </Column>
      </EventList>
    </Screen>
  );
}
