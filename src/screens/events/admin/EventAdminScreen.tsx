import type { ReactNode } from 'react';

import { eventOf } from '@/api/events/facts';
import { mayAdministerEvents } from '@/api/scheduling/rights';
import { Text } from '@/components/basics/Text';
import { Screen } from '@/components/screen/Screen';
import { guardedFor } from '@/components/states/Guarded';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { EventRoutes } from '../routes';
import { EventPage } from './EventPage';
import { EventBar } from './FadingBar';
import { useEventAdminData } from './useEventAdminData';

type Props = ScreenProps<EventRoutes, 'EventAdmin'>;

/** One event for those who staff and run it: its days, shifts, bids and chats. */
export function EventAdminScreen(props: Props) {
  const { data: event } = useLoaded(eventOf(props.route.params.eventId));
  // Also tells people who may not open events that this one doesn't exist.
  if (event !== null) return <StaffedPage {...props} />;
  return (
    <PageWithoutEvent {...props}>
      <Notice
        icon="alert-circle-outline"
        title="Event not found"
        message="This event may have been deleted or is unavailable."
      />
    </PageWithoutEvent>
  );
}

const StaffedPage = guardedFor({
  feature: 'Event Admin',
  message: 'Admin access required',
  test: mayAdministerEvents,
})(function Staffed(props: Props) {
  const { eventId, defaultDate } = props.route.params;
  const data = useEventAdminData(eventId);
  const { event, staffed, failed, isRefreshing, refresh } = data;
  if (!event.data || !staffed) {
    return (
      <PageWithoutEvent {...props}>
        <NotLoaded failed={event.failed || failed} isRefreshing={isRefreshing} refresh={refresh} />
      </PageWithoutEvent>
    );
  }
  return (
    <EventPage
      {...data}
      // Opened again for another day, the page shows that day.
      key={`${eventId} ${defaultDate}`}
      event={event.data}
      staffed={staffed}
      defaultDate={defaultDate}
    />
  );
});

function PageWithoutEvent({ route, children }: Props & { children: ReactNode }) {
  const title = (
    <Text fill size="action" weight="semiBold" numberOfLines={1} heading={1}>
      {route.params.eventName ?? ''}
    </Text>
  );
  return <Screen header={<EventBar>{title}</EventBar>}>{children}</Screen>;
}
