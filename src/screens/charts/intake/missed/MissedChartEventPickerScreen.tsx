import { useState } from 'react';

import { missedChartEvents, type MissedChartEvent } from '@/api/charts/missedCharts';
import { Column } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Text } from '@/components/basics/Text';
import { SearchField } from '@/components/fields/SearchField';
import { ChoiceRow } from '@/components/lists/ChoiceRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Notice } from '@/components/states/Notice';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { countOf } from '@/lib/text/countOf';
import type { ChartRoutes } from '@/screens/charts/routes';

import { formatDateRange, shownEvents } from './shownEvents';

/** Chooses the event of a patient who is charted afterwards. */
export function MissedChartEventPickerScreen({
  navigation: { goBack, navigate },
}: ScreenProps<ChartRoutes, 'MissedChartEventPicker'>) {
  const { user } = useAuth();
  const { data, ...loaded } = useLoaded(user?.userId ? missedChartEvents(user.userId) : null);
  const [search, setSearch] = useState('');
  const isSearching = search.trim() !== '';
  const events = data && shownEvents(data, search);
  const hasActive = events?.some(({ isActive }) => isActive);

  return (
    <Screen
      scroll={false}
      header={
        <>
          <ScreenHeader title="Add a Missed Chart" onBack={goBack} />
          <Column background="surface">
            <Column maxWidth={800} padX="md" padY="sm" gap="sm">
              <SearchField placeholder="Search events..." value={search} onChangeText={setSearch} />
              <Text size="label" color="textSecondary" aria-live="polite">
                {isSearching
                  ? countOf(events?.length ?? 0, 'result')
                  : 'Showing active and your 10 most recent events. Search for older ones.'}
              </Text>
            </Column>
          </Column>
        </>
      }
    >
      <LoadedList
        {...loaded}
        // The null at the end stands for the line that goes on without an event.
        data={events && [...events, null]}
        keyOf={(event) => (event ? `${event.eventId} ${event.isActive}` : 'none')}
        headingOf={
          isSearching || !hasActive
            ? undefined
            : (event) => (event?.isActive === false ? 'Recent Events' : event ? 'Active Events' : '')
        }
        renderItem={(event) =>
          event ? (
            <EventCard
              event={event}
              onPress={() =>
                navigate('ChartIntakeMode', {
                  eventId: event.eventId,
                  eventName: event.eventName,
                  seenAround: event.isActive ? new Date().toISOString() : event.startDate,
                  timeZone: event.timeZone ?? '',
                })
              }
            />
          ) : (
            <Column gap="md">
              {events?.length === 0 && <NoEvents isSearching={isSearching} />}
              <WithoutEvent
                onPress={() =>
                  navigate('ChartIntakeMode', { seenAround: new Date().toISOString(), timeZone: '' })
                }
              />
            </Column>
          )
        }
        failedMessage="Could not load your events. Tap to retry."
        empty={<Column />}
      />
    </Screen>
  );
}

function EventCard({ event, onPress }: { event: MissedChartEvent; onPress: () => void }) {
  return (
    <ChoiceRow
      icon={event.isActive ? 'radio-button-on' : 'calendar-outline'}
      color={event.isActive ? 'success' : 'primary'}
      title={event.eventName}
      subtitle={event.isActive ? 'Active now' : formatDateRange(event)}
      onPress={onPress}
    />
  );
}

function NoEvents({ isSearching }: { isSearching: boolean }) {
  return (
    <Notice
      icon="calendar-outline"
      title="No events found."
      message={
        isSearching
          ? 'Try a different search term.'
          : "Charts can only be linked to events you've been assigned to."
      }
    />
  );
}

function WithoutEvent({ onPress }: { onPress: () => void }) {
  return (
    <Column gap="md" padY="sm">
      <Divider />
      <Text color="textSecondary" align="center">
        Not seeing the right event?
      </Text>
      <ChoiceRow
        icon="link-outline"
        color="iconSecondary"
        title="Create without an event"
        subtitle="Chart will be held for admin event assignment"
        onPress={onPress}
      />
    </Column>
  );
}
