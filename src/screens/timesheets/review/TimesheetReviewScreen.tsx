import { useNavigation } from '@react-navigation/native';
import { memo, useCallback, useState } from 'react';

import type { ReviewGroup, ReviewWeek } from '../../../api/timesheets/queries';
import { reviewWeek } from '../../../api/timesheets/reads';
import { getWeekStart, type Timesheet } from '../../../api/timesheets/timesheet';
import { Column, Row } from '../../../components/basics/Box';
import { IconButton } from '../../../components/basics/IconButton';
import { LoadedList } from '../../../components/lists/LoadedList';
import { useColumns } from '../../../components/screen/Columns';
import { FRAME_WIDTHS } from '../../../components/screen/frameWidths';
import { Screen } from '../../../components/screen/Screen';
import { ScreenHeader } from '../../../components/screen/ScreenHeader';
import { EmptyState } from '../../../components/states/EmptyState';
import { Guarded } from '../../../components/states/Guarded';
import { LoadingState } from '../../../components/states/LoadingState';
import { WeekChooser } from '../../../components/timesheets/WeekChooser';
import { useLoaded } from '../../../contexts/data/useLoaded';
import { useAuth } from '../../../contexts/session/AuthProvider';

import { pendingOf } from './decisions';
import { KpiBar } from './KpiBar';
import { ProviderCard } from './ProviderCard';
import { ReviewSheets } from './ReviewSheets';
import { useDecisions, type Question } from './useDecisions';

/** Everybody's hours of a week, for those who approve them. */
export function TimesheetReviewScreen() {
  return (
    <Guarded
      feature="timesheet review"
      message="You do not have permission to review timesheets."
      test={({ timeReview }) => timeReview}
    >
      <Review />
    </Guarded>
  );
}

function Review() {
  const navigation = useNavigation();
  const { user } = useAuth();
  const [weekStart, setWeekStart] = useState(() => getWeekStart(new Date()));
  const read = user && reviewWeek(user, weekStart);
  const week = useLoaded(read);
  const decisions = useDecisions(read);
  const columns = useColumns();
  const onEntryPress = useOpenEntry(week.data);

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Timesheet Review"
          onBack={navigation.goBack}
          actions={
            <Row>
              <IconButton
                icon="add"
                label="Create timesheet"
                onPress={() => navigation.navigate('CreateTimesheet')}
              />
              <IconButton icon="refresh" label="Refresh" onPress={week.refresh} />
            </Row>
          }
        />
      }
    >
      <LoadedList
        {...week}
        data={week.data?.groups}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        linesAtOnce={2}
        failedMessage="Could not load timesheets. Please try again."
        keyOf={({ entries }) => entries[0]?.contractor ?? ''}
        renderItem={(group) => (
          <GroupCard
            group={group}
            onEntryPress={onEntryPress}
            onAsk={decisions.ask}
            onRejectAll={decisions.askRejectAll}
          />
        )}
        placeholder={<LoadingState label="Loading review queue…" />}
        empty={
          <EmptyState
            icon="checkmark-circle-outline"
            title="All Caught Up"
            message="No timesheets pending review for this week."
          />
        }
      >
        <Column gap="md">
          <WeekChooser
            weekStart={weekStart}
            onChange={setWeekStart}
            daySummary={week.data?.summary.days ?? []}
          />
          {week.data && <Figures week={week.data} />}
        </Column>
      </LoadedList>
      <ReviewSheets {...decisions} />
    </Screen>
  );
}

/** Opens an entry, with the whole queue to go through from there. */
function useOpenEntry(week: ReviewWeek | undefined) {
  const { navigate } = useNavigation();
  return useCallback(
    ({ id }: Timesheet) => {
      const entryIds = week?.groups.flatMap(({ entries }) => entries.map((entry) => entry.id)) ?? [];
      navigate('TimesheetDetail', { entryId: id, entryIds, queueIndex: Math.max(entryIds.indexOf(id), 0) });
    },
    [navigate, week],
  );
}

function Figures({ week: { groups, summary } }: { week: ReviewWeek }) {
  return (
    <KpiBar
      pending={groups.reduce((sum, { entries }) => sum + pendingOf(entries).length, 0)}
      approved={summary.approvedCount}
      providers={groups.length}
      totalSeconds={groups.reduce((sum, { totalSeconds }) => sum + totalSeconds, 0)}
    />
  );
}

interface GroupCardProps {
  group: ReviewGroup;
  onEntryPress: (entry: Timesheet) => void;
  onAsk: (question: Question) => void;
  onRejectAll: (group: ReviewGroup) => void;
}

/** Stays as it is while others change or a sheet opens: a week can have sixty of them. */
const GroupCard = memo(function GroupCard({ group, onEntryPress, onAsk, onRejectAll }: GroupCardProps) {
  return (
    <ProviderCard
      {...group}
      onEntryPress={onEntryPress}
      onApprove={(entry) => onAsk({ about: 'approve', entry, group })}
      onReject={(entry) => onAsk({ about: 'reject', entry })}
      onApproveAll={() => onAsk({ about: 'approveAll', group })}
      onRejectAll={() => onRejectAll(group)}
    />
  );
});
