/*
 * Searches events by the text typed into the header's field. The text is kept as typed, but is
 * trimmed before it is searched and measured. The search hook supplies the rows, the busy sign in
 * the field, the failure state and the retry. While there are no rows, the list's empty state
 * depends on how far the search has come.
 */
import { useState } from 'react';
import { Keyboard } from 'react-native';

import { fetchStaffedEvents } from '@/api/scheduling/events/events';
import { yearOf } from '@/api/scheduling/boards/eventAlerts';
import { Column } from '@/components/basics/Box';
import { SearchField } from '@/components/fields/SearchField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { MIN_SEARCH_LENGTH, useSearch } from '@/components/fields/useSearch';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import type { ScreenProps } from '@/lib/navigation/routes';
import { forSchedulers } from '@/components/scheduling/forSchedulers';

import type { SchedulingRoutes } from '../routes';
import { EventList } from './EventList';

/**
 * The limit that goes with each request, so one search asks for at most 30 events.
 */
const MOST = 30;

/** Finds events by a part of their name. */
export const SchedulingSearchScreen = forSchedulers(EventSearch);

function EventSearch({ navigation }: ScreenProps<SchedulingRoutes, 'SchedulingSearch'>) {
  const [text, setText] = useState('');
  const field = useFocusOnOpen();
  // Trimming keeps spaces at either end out of the search: " gala " is searched as "gala".
  // Progress shows in the field, which is why the list is told that it isn't refreshing.
  const search = useSearch(text.trim(), (searched) => fetchStaffedEvents({ search: searched, limit: MOST }));
  // Measures the same trimmed text that is searched, so spaces alone count as 0 characters. A
  // short text brings up the hint about the length; "No events found" appears only once the search
  // reports it. In any other case the empty state stays blank, so that nothing is claimed too
  // early.
  const isShort = text.trim().length < MIN_SEARCH_LENGTH;
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <>
          <ScreenHeader title="Search Events" onBack={navigation.goBack} />
          <Column pad="md" maxWidth={FRAME_WIDTHS.wide}>
            <SearchField
              ref={field}
              placeholder="Search events..."
              value={text}
              onChangeText={setText}
              busy={search.isSearching}
              onSubmitEditing={Keyboard.dismiss}
            />
          </Column>
        </>
      }
    >
      <EventList
        data={search.rows}
        failed={search.hasFailed}
        isRefreshing={false}
        refresh={search.searchAgain}
        headingOf={yearOf}
        empty={
          isShort ? (
            <EmptyState
              icon="search"
              title={`Type at least ${MIN_SEARCH_LENGTH} characters to search events`}
            />
          ) : search.isNothingFound ? (
            <EmptyState icon="search" title="No events found" message="Try a different search term" />
          ) : (
            <></>
          )
        }
      />
    </Screen>
  );
}
