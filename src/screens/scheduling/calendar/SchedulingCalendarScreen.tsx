/*
 * Lists the events of one day and lets the user move to another. The chosen day is the state that
 * everything follows: the query, the capacity row and the date for which a block is opened.
 * Capacity and blocking show only to those who may plan it. Drafts of blocks are held here and not
 * in the sheet, so they outlast its closing and a change of day.
 */
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';

import { mayPlanCapacity } from '@/api/scheduling/boards/capacity';
import { staffedEvents, type EventStaffingSummary } from '@/api/scheduling/events/events';
import { Column } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { CalendarPickerModal } from '@/components/overlays/CalendarPickerModal';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { dateKeyInTz } from '@/lib/time/time24';
import { serverNow } from '@/services/serverClock';
import { forSchedulers } from '@/components/scheduling/forSchedulers';

import { EventList } from '../lists/EventList';
import type { SchedulingTools } from '../routes';
import { BlockDateSheet } from './BlockDateSheet';
import { CapacityRow } from './CapacityRow';
import { addDays, startOfDay } from './days';
import { DateScrubber } from './DateScrubber';
import { useBlockDraft } from './useBlockDraft';

/** The events of one day, by the phone's calendar. */
export const SchedulingCalendarScreen = forSchedulers(Calendar);

function Calendar({ navigation }: ScreenProps<SchedulingTools, 'SchedulingCalendar'>) {
  // Starts at midnight, since the day is also the lower bound of the query. A current time would
  // leave out the events earlier that day.
  const [day, setDay] = useState(() => startOfDay(new Date(serverNow())));
  const [isPicking, setPicking] = useState(false);
  const dayKey = dateKeyInTz(day);
  // The range ends at the next midnight by the calendar, so it also fits days of 23 or 25 hours.
  const { data: events, ...loaded } = useLoaded(
    staffedEvents({ dateFrom: day, dateTo: addDays(day, 1), limit: 200 }),
  );
  const plansCapacity = mayPlanCapacity(useAuth().userProfile);
  // Runs for everybody, as hooks can't depend on a permission; only the row and the sheet are held
  // back.
  const block = useBlockDraft();
  useAppHeader({
    title: 'Events Calendar',
    back: navigation.goBack,
    action: {
      icon: 'add',
      accessibilityLabel: 'Create event',
      onPress: () => navigation.navigate('QuickCreateEvent'),
    },
  });
  useCloseWhenAway(block.rest);

  // While nothing is loaded, data stays undefined and isn't turned into an empty list, which would
  // read as a day without events.
  return (
    <Column fill background="background">
      <EventList
        {...loaded}
        data={events && inOrder(events)}
        defaultDate={dayKey}
        empty={
          <EmptyState icon="calendar-outline" title="No events" message="Nothing scheduled for this date." />
        }
      >
        <Column gap="md">
          <DateScrubber
            date={day}
            onPrev={() => setDay(addDays(day, -1))}
            onNext={() => setDay(addDays(day, 1))}
            onPickDate={() => setPicking(true)}
            onJumpToday={() => setDay(startOfDay(new Date(serverNow())))}
          />
          {plansCapacity && <CapacityRow day={day} onPress={() => block.open(dayKey)} />}
          <SectionTitle title="Events on this day" />
        </Column>
      </EventList>
      <CalendarPickerModal
        visible={isPicking}
        title="Jump to Date"
        selectedDate={day}
        onSelect={(chosen) => setDay(startOfDay(chosen))}
        onClose={() => setPicking(false)}
      />
      {plansCapacity && <BlockDateSheet draft={block} />}
    </Column>
  );
}

/**
 * Tells rest about each change of focus. Coming back is what counts: if the note was being
 * written, rest opens the sheet again.
 */
function useCloseWhenAway(rest: (isAway: boolean) => void): void {
  const isFocused = useIsFocused();
  // The function passed in is a new one on each render. As an effect event its latest version is
  // called, with the current isWriting, without the effect running again for each render.
  const tell = useEffectEvent(rest);
  useEffect(() => tell(!isFocused), [isFocused]);
}

/** Sorts events by their start. Events without a time come last. */
function inOrder(events: readonly EventStaffingSummary[]): EventStaffingSummary[] {
  // A missing or unreadable date parses to NaN, which becomes Infinity and so sorts last.
  const begins = ({ earliestShiftStart, startDate }: EventStaffingSummary) =>
    Date.parse(earliestShiftStart ?? startDate) || Infinity;
  // Two events without a time would give Infinity - Infinity, which is NaN and no valid order, so
  // equal starts are settled first. Starts of 9:00, none and 7:00 come out as 7:00, 9:00, none.
  // The copy leaves the loaded list as it was.
  return [...events].sort((a, b) => (begins(a) === begins(b) ? 0 : begins(a) - begins(b)));
}
