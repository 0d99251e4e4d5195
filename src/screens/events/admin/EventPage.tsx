import { useNavigation } from '@react-navigation/native';
import { useCallback, useDeferredValue, useMemo, useRef, useState } from 'react';
import { Animated, FlatList, RefreshControl, type ViewToken } from 'react-native';

import { formatDayHeaderLabel, pickInitialDate, todayKeyInTz } from '@/api/events/days';
import type { EventFacts } from '@/api/events/facts';
import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { Column } from '@/components/basics/Box';
import { useColor } from '@/components/basics/useColor';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { OldDataLine } from '@/components/states/OldDataLine';
import { useAuth } from '@/contexts/session/AuthProvider';
import { spacing } from '@/theme/tokens';

import { BulkBar } from './BulkBar';
import { DayHeading } from './DayHeading';
import { dayLines, type DayLine } from './dayLines';
import { EventChats } from './EventChats';
import { EventDateScroller } from './EventDateScroller';
import { EventHead } from './EventHead';
import { GroupHeading, NoShifts, ShiftsLine } from './DayShifts';
import { EventPendingBidsSection } from './EventPendingBidsSection';
import { FadingBar } from './FadingBar';
import { useBulkActions } from './useBulkActions';
import { useShiftSelection } from './useShiftSelection';
import type { StaffedEvent } from './useEventAdminData';

interface EventPageProps {
  event: EventFacts;
  staffed: StaffedEvent;
  defaultDate?: string;
  haveBidsFailed: boolean;
  oldSince: Date | null;
  isRefreshing: boolean;
  refresh: () => void;
}

/** The row of days stays at the top while the shifts scroll. */
export function EventPage({ event, staffed, defaultDate, haveBidsFailed, ...loading }: EventPageProps) {
  const { navigate } = useNavigation();
  const mayStaff = useAuth().userProfile?.scheduling === true;
  const { timeZone } = event;
  const spinner = useColor('textSecondary');
  const columns = useColumns({ most: 2 });

  const today = todayKeyInTz(timeZone);
  const dates = staffed.days.map(({ date }) => date);
  const { inSight, watching } = useLinesInSight();
  const [{ chosenDay, urgent }, choose] = useState<Choice>({ chosenDay: null, urgent: new Set() });
  // A day whose last shift has gone gives way to another.
  const day = chosenDay && dates.includes(chosenDay) ? chosenDay : pickInitialDate(defaultDate, today, dates);
  const shifts = useMemo(() => staffed.shiftsOf(day), [staffed, day]);
  const dayLater = useDeferredValue(day);
  const dayOfBids = urgent.has('day') ? day : dayLater;

  const selection = useShiftSelection(shifts);
  const bulk = useBulkActions(shifts, selection);
  const { isSelecting, isSelected, toggle, clear } = selection;
  const lines = useMemo(() => dayLines(shifts, columns), [shifts, columns]);

  function selectDay(date: string) {
    choose({ chosenDay: date, urgent: inSight.current });
    clear();
  }
  const openShift = useCallback(
    ({ shiftId, providerName, providerPhotoUrl }: AdminShift) =>
      navigate('AdminShiftDetail', { shiftId, providerName, providerPhotoUrl }),
    [navigate],
  );

  const [scrolled] = useState(() => new Animated.Value(0));
  const [titleHeight, setTitleHeight] = useState(0);

  function draw(line: DayLine) {
    switch (line.kind) {
      case 'days':
        return <EventDateScroller days={staffed.days} selected={day} today={today} onSelect={selectDay} />;
      case 'day':
        return (
          <Column gap="md">
            <DayHeading
              label={staffed.days.length > 0 ? formatDayHeaderLabel(day) : ''}
              isToday={day === today}
              isOutside={staffed.days.some(({ date, isOutsideRange }) => date === day && isOutsideRange)}
              selection={mayStaff && shifts.length > 0 ? selection : null}
            />
            {!isSelecting && (
              <EventPendingBidsSection
                key={dayOfBids}
                groups={staffed.poolsOf(dayOfBids)}
                timeZone={timeZone}
                failed={haveBidsFailed}
                onRetry={loading.refresh}
              />
            )}
          </Column>
        );
      case 'heading':
        return <GroupHeading label={line.label} count={line.count} />;
      case 'shifts':
        return (
          <ShiftsLine
            line={line}
            isInSight={urgent.has(line.key)}
            columns={columns}
            timeZone={timeZone}
            isSelecting={isSelecting}
            isSelected={isSelected}
            onPress={isSelecting ? toggle : openShift}
          />
        );
      case 'none':
        return <NoShifts />;
    }
  }

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<FadingBar event={event} scrolled={scrolled} titleHeight={titleHeight} />}
      footer={isSelecting && <BulkBar {...bulk} />}
    >
      <FlatList
        data={lines}
        keyExtractor={({ key }) => key}
        renderItem={({ item }) => draw(item)}
        stickyHeaderIndices={DAYS_LINE}
        {...watching}
        initialNumToRender={8}
        maxToRenderPerBatch={8}
        windowSize={3}
        onScroll={({ nativeEvent }) => scrolled.setValue(nativeEvent.contentOffset.y)}
        scrollEventThrottle={16}
        contentContainerStyle={{ paddingHorizontal: spacing.md }}
        refreshControl={
          <RefreshControl refreshing={loading.isRefreshing} onRefresh={loading.refresh} tintColor={spinner} />
        }
        ListHeaderComponent={
          <Column gap="md" style={{ paddingBottom: spacing.md }}>
            <OldDataLine since={loading.oldSince} />
            <EventHead event={event} counts={staffed.counts} day={day} onTitleHeight={setTitleHeight} />
          </Column>
        }
        ListFooterComponent={
          <Column padY="md">
            <EventChats event={event} />
          </Column>
        }
      />
    </Screen>
  );
}

interface Choice {
  chosenDay: string | null;
  /** The lines that were in sight when the day was chosen. They show the new day first. */
  urgent: ReadonlySet<string>;
}

function useLinesInSight() {
  const inSight = useRef<ReadonlySet<string>>(new Set());
  const onViewableItemsChanged = useCallback(
    ({ viewableItems }: { viewableItems: ViewToken[] }) =>
      void (inSight.current = new Set(viewableItems.map(({ key }) => key))),
    [],
  );
  return { inSight, watching: { onViewableItemsChanged, viewabilityConfig: ANY_PART } };
}

const ANY_PART = { viewAreaCoveragePercentThreshold: 0, minimumViewTime: 0 };

/** The row of days, which comes after the list's header. */
const DAYS_LINE = [1];
