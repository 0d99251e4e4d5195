/*
 * Shows the shifts of today and the coming days, grouped by day and event, with totals on top.
 * Board loads a snapshot, groups it by the server's time and has cardPieces cut the events into
 * list pieces that carry their day's label as heading. Whether an event is open comes from the
 * user's taps, or from isOpenAtFirst until the first tap. That state exists twice, current and
 * deferred, so a tap is answered before the list is rebuilt.
 */
import { useDeferredValue, useState } from 'react';

import {
  groupActiveUpcoming,
  isOpenAtFirst,
  type ActiveUpcomingEvent,
} from '@/api/scheduling/boards/activeBoard';
import { activeUpcoming } from '@/api/scheduling/shifts/adminShifts';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { WholeWords } from '@/components/basics/WholeWords';
import { cardPieces } from '@/components/lists/cardPieces';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { Skeleton } from '@/components/states/Skeleton';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDay } from '@/lib/time/days';
import { colors } from '@/theme/tokens';
import { forSchedulers } from '@/components/scheduling/forSchedulers';
import { useServerNow } from '@/contexts/data/useServerNow';

import type { SchedulingRoutes } from '../routes';
import { EventBlock } from './EventBlock';

/** How many of an event's shifts fit on a phone's screen. */
const SHIFTS_PER_SCREEN = 8;

/** Who works today and on the next two days, and who is late. */
export const ActiveShiftsTodayScreen = forSchedulers(Board);

/**
 * Must remain a hoisted declaration, since forSchedulers uses it above while the module is
 * evaluated.
 */
function Board({ navigation }: ScreenProps<SchedulingRoutes, 'ActiveShiftsToday'>) {
  // One clock serves the query, the grouping, the initial opening and the date in the header, so
  // they agree on what today is even if the device's clock is off.
  const now = useServerNow();
  const { data: snapshot, ...loaded } = useLoaded(activeUpcoming(new Date(now)));
  // Undefined until the snapshot is there. Events and pieces then stay undefined too, which is not
  // the same as a day without shifts.
  const days = snapshot && groupActiveUpcoming(snapshot, new Date(now));
  // The events of all days in one list, so the totals cover the whole period shown and not just
  // today.
  const events = days?.flatMap((day) => day.events);
  /** The events that the user has opened or closed. An event opens and closes on all of its days at once. */
  const [toggled, setToggled] = useState<Record<string, boolean>>({});
  // A stored false counts as a choice: an event that starts open and was closed by the user stays
  // closed, because ?? falls back only when nothing is stored. The parameter lets callers ask
  // about another state than the current one.
  const isExpanded = (event: ActiveUpcomingEvent, by = toggled) =>
    by[event.eventId] ?? isOpenAtFirst(event, new Date(now));
  // The tap shows at once, before all shifts of a large event are drawn.
  const toggledBefore = useDeferredValue(toggled);
  // The 1 keeps the result valid when there are no days or no events, as Math.max without
  // arguments gives -Infinity.
  const fullest = Math.max(1, ...(days ?? []).map((day) => day.events.length));
  // No more columns than the fullest day can fill: with room for three, days of one and two events
  // get two columns.
  const columns = Math.min(useColumns(), fullest);
  // Cut for each day separately, so no piece mixes events of two days. This uses the deferred
  // state, whereas EventBlock gets the current one, so the card reacts first and its rows follow.
  const pieces = days?.flatMap((day) =>
    cardPieces(day.events, {
      columns,
      count: SHIFTS_PER_SCREEN,
      // The event's key and not its eventId, which can occur on more than one day.
      keyOf: ({ key }) => key,
      // A closed event counts as having no rows, so its shifts take no part in the cutting.
      rowsOf: (event) => (isExpanded(event, toggledBefore) ? event.shifts.length : 0),
    }).map((piece) => ({ ...piece, day: day.label })),
  );
  const today = formatDay(now, 'Monday, January 5');

  // The toggle derives the new value from the held state and not from this render, so two quick
  // taps cancel out. It stores the opposite of what is in effect, which makes the first tap on an
  // event that starts open store false.
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Active & Upcoming" subtitle={today} onBack={navigation.goBack} />}
    >
      <LoadedList
        {...loaded}
        arePieces
        data={pieces}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        linesAtOnce={3}
        keyOf={({ key }) => key}
        headingOf={({ day }) => day}
        renderItem={({ card: event, ...piece }) =>
          event ? (
            <EventBlock
              event={event}
              piece={piece}
              now={now}
              isExpanded={isExpanded(event)}
              onToggle={() => setToggled((held) => ({ ...held, [event.eventId]: !isExpanded(event, held) }))}
            />
          ) : (
            <></>
          )
        }
        placeholder={<ActiveUpcomingSkeleton />}
        empty={
          <EmptyState
            icon="calendar-outline"
            title="No shifts today"
            message={`Nothing scheduled for ${today}.`}
          />
        }
      >
        {events?.length ? (
          <Row gap="sm" align="stretch">
            <SummaryChip label="Total" value={sum(events.map(({ shifts }) => shifts.length))} />
            <SummaryChip
              label="Checked in"
              value={sum(events.map(({ checkedIn }) => checkedIn))}
              color="success"
            />
            <SummaryChip label="Open" value={sum(events.map(({ open }) => open))} color={colors.hvRed} />
          </Row>
        ) : undefined}
      </LoadedList>
    </Screen>
  );
}

/**
 * Starting from 0 makes an empty list add up to 0; without it reduce would throw.
 */
const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);

/**
 * The chip is marked accessible as a whole, so a screen reader takes the number and its label as
 * one element.
 */
function SummaryChip({
  label,
  value,
  color = 'textSecondary',
}: {
  label: string;
  value: number;
  color?: ColorValue;
}) {
  return (
    <Column fill center accessible background="surface" border radius="md" padY={12}>
      <Text size="title" weight="bold" color={color}>
        {value}
      </Text>
      <WholeWords
        capitals
        size="caption"
        color="textSecondary"
        align="center"
        style={{ alignSelf: 'stretch' }}
      >
        {label}
      </WholeWords>
    </Column>
  );
}

/**
 * Follows the layout of the loaded board, with three chips above days of cards, so that little
 * moves when the data arrives.
 */
function ActiveUpcomingSkeleton() {
  return (
    <Column gap="md">
      <Row gap="sm">
        {[1, 2, 3].map((chip) => (
          <Column key={chip} fill>
            <Skeleton height={72} />
          </Column>
        ))}
      </Row>
      {[1, 2].map((day) => (
        <Column key={day} gap={12}>
          <Skeleton width={140} height={18} />
          <Skeleton height={180} />
          <Skeleton height={180} />
        </Column>
      ))}
    </Column>
  );
}
