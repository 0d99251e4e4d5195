import { eventOf } from '@/api/events/facts';
import { mayAdministerEvents } from '@/api/scheduling/rights';
import { Text } from '@/components/basics/Text';
import { Screen } from '@/components/screen/Screen';
import { ErrorState } from '@/components/states/ErrorState';
import { Guarded } from '@/components/states/Guarded';
import { LoadingState } from '@/components/states/LoadingState';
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
  // Whoever may not open it also learns when there is nothing to open.
  if (event === null) return <PageWithoutEvent {...props} isGone />;
  return (
    <Guarded feature="Event Admin" message="Admin access required" test={mayAdministerEvents}>
      <LoadedPage {...props} />
    </Guarded>
  );
}

function LoadedPage(props: Props) {
  const { eventId, defaultDate } = props.route.params;
  const data = useEventAdminData(eventId);
  const { event, staffed } = data;
  if (!event.data || !staffed) {
    return (
      <PageWithoutEvent
        {...props}
        hasFailed={event.failed || data.failed}
        isRefreshing={data.isRefreshing}
        onRetry={data.refresh}
      />
    );
  }
  return (
    <EventPage
      {...data}
      // Opened anew on another day, it shows that one.
      key={`${eventId} ${defaultDate}`}
      event={event.data}
      staffed={staffed}
      defaultDate={defaultDate}
    />
  );
}

interface PageWithoutEventProps extends Props {
  isGone?: boolean;
  hasFailed?: boolean;
  isRefreshing?: boolean;
  onRetry?: () => void;
}

function PageWithoutEvent({ route, isGone, hasFailed, ...retry }: PageWithoutEventProps) {
  const title = (
    <Text fill size="action" weight="semiBold" numberOfLines={1} heading={1}>
      {route.params.eventName ?? ''}
    </Text>
  );
  return (
    <Screen header={<EventBar>{title}</EventBar>}>
      {isGone ? (
        <Notice
          icon="alert-circle-outline"
          title="Event not found"
          message="This event may have been deleted or is unavailable."
        />
      ) : hasFailed && retry.onRetry ? (
        <ErrorState onRetry={retry.onRetry} retrying={retry.isRefreshing} />
      ) : (
        <LoadingState />
      )}
    </Screen>
  );
}
