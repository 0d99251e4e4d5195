/*
 * Shows the signed-in user's timesheets for one week, grouped by day, with totals above the list.
 * The chosen week is the only state: changing it loads another week, and the list, the day marks
 * of the week chooser and the totals are all worked out from that one result. Pressing an entry
 * opens its details, and the strip for a missing end leads to the screen for entering it.
 */
import { useCallback, useState } from 'react';

import { formatDuration } from '@/api/timesheets/duration';
import { ownWeek } from '@/api/timesheets/reads';
import { computeDaySummary } from '@/api/timesheets/status';
import { getWeekStart, groupByDate, type Timesheet } from '@/api/timesheets/timesheet';
import { Column } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { RowGroup } from '@/components/lists/RowGroup';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { FiguresBar } from '@/components/timesheets/FiguresBar';
import { APPROVED_COLOR, PENDING_COLOR } from '@/components/timesheets/statusLooks';
import { WeekChooser } from '@/components/timesheets/WeekChooser';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { TimesheetRoutes } from '../routes';
import { ProviderDayCard } from './ProviderDayCard';
import { summarize } from './ownEntries';

/** A provider's own hours, week by week. */
export function MyTimesheetsScreen({ navigation }: ScreenProps<TimesheetRoutes, 'MyTimesheets'>) {
  const { user } = useAuth();
  // Opens on the current week by the device's clock. The function form computes it only for the
  // first render.
  const [weekStart, setWeekStart] = useState(() => getWeekStart(new Date()));
  // While there is no user, the falsy user itself is passed instead of a read, since the week
  // can't be asked for without one.
  const week = useLoaded(user && ownWeek(user, weekStart));
  const columns = useColumns();
  // The empty list is only for the totals and the day marks. LoadedList gets its data from
  // week.data itself, so that a week still loading isn't taken for one without entries.
  const entries = week.data ?? [];

  // Stays the same function between renders while navigation is the same. enterEnd depends on it,
  // so a new open would also make a new enterEnd.
  const open = useCallback(
    ({ id }: Timesheet) => navigation.navigate('TimesheetDetail', { entryId: id }),
    [navigation],
  );
  const enterEnd = useCallback(
    (entry: Timesheet) => {
      const { id, scheduledEnd, timeStart, eventTimeZone } = entry;
      // MissedCheckOut gets scheduledEnd as a param, so an entry without one opens its details
      // instead.
      if (!scheduledEnd) return open(entry);
      navigation.navigate('MissedCheckOut', {
        timesheetId: id,
        scheduledEnd,
        checkInTime: timeStart,
        eventTimeZone,
      });
    },
    [navigation, open],
  );

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="My Timesheets"
          onBack={navigation.goBack}
          actions={<IconButton icon="refresh" label="Refresh" onPress={week.refresh} />}
        />
      }
    >
      <LoadedList
        {...week}
        data={week.data && groupByDate(week.data)}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        failedMessage="Could not load timesheets. Please try again."
        keyOf={({ dateKey }) => dateKey}
        renderItem={(day) => (
          <ProviderDayCard {...day} onEntryPress={open} onMissedCheckoutPress={enterEnd} />
        )}
        placeholder={<LoadingState label="Loading timesheets…" />}
        empty={
          <EmptyState
            icon="time-outline"
            title="No Timesheets"
            message="No timesheet entries found for this week."
          />
        }
      >
        <Column gap="md">
          <WeekChooser
            weekStart={weekStart}
            onChange={setWeekStart}
            daySummary={computeDaySummary(entries)}
          />
          {entries.length > 0 && <ProviderStatsBar entries={entries} />}
          <RowGroup>
            <ListRow
              icon="calendar"
              title="Past shifts"
              onPress={() => navigation.popTo('Main', { screen: 'ShiftsTab', params: PAST_SHIFTS })}
            />
          </RowGroup>
        </Column>
      </LoadedList>
    </Screen>
  );
}

const PAST_SHIFTS = { initialCategory: 'previous_shifts' } as const;

function ProviderStatsBar({ entries }: { entries: readonly Timesheet[] }) {
  // Sums up all entries of the week, not of one day. The bar is rendered only if there is at least
  // one, so an empty week shows no row of zeros.
  const { totalSeconds, approvedCount, pendingCount, entryCount } = summarize(entries);
  return (
    <FiguresBar
      figures={[
        { label: 'Hours', value: formatDuration(totalSeconds) },
        { label: 'Approved', value: approvedCount, color: APPROVED_COLOR },
        { label: 'Pending', value: pendingCount, color: PENDING_COLOR },
        { label: 'Entries', value: entryCount },
      ]}
    />
  );
}
