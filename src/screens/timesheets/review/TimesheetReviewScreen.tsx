/*
 * Shows a week's timesheets as provider cards on which a reviewer decides about single entries or
 * a whole provider. `Review` loads the store of the chosen week, sends its groups through
 * `inPlace` and `piecesOf`, and draws a `GroupPiece` for each piece that has a group. Most
 * decisions first become a question in the `questions` store, which `ReviewSheets` turns into a
 * sheet, while rejecting all goes to `askRejectAll`. Picking another week, in the chooser or
 * through the notice about earlier ones, changes `weekStart` and with it the store that the cards,
 * figures and sheets use.
 */
import { useNavigation } from '@react-navigation/native';
import { memo, useMemo, useState } from 'react';

import type { AuthUser } from '@/api/session/authUser';
import type { ReviewGroup, ReviewWeek } from '@/api/timesheets/reviewGroups';
import { reviewWeek, waitingBefore, type ReviewStore } from '@/api/timesheets/reviewWeek';
import { getWeekStart, type Timesheet } from '@/api/timesheets/timesheet';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { guardedFor } from '@/components/states/Guarded';
import { LoadingState } from '@/components/states/LoadingState';
import { askToApprove } from '@/components/timesheets/ApproveConfirmSheet';
import { WeekChooser } from '@/components/timesheets/WeekChooser';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { countOf } from '@/lib/text/countOf';

import { askRejectAll } from './decide';
import { KpiBar } from './KpiBar';
import { ProviderCard } from './ProviderCard';
import { createPlaces, pendingOf, piecesOf } from './reviewQueue';
import { createQuestions, ReviewSheets, type Questions } from './ReviewSheets';

/** The review queue of a week, for those who approve hours. */
export const TimesheetReviewScreen = guardedFor({
  feature: 'timesheet review',
  message: 'You do not have permission to review timesheets.',
  test: ({ timeReview }) => timeReview,
})(function TimesheetReview() {
  const { user } = useAuth();
  // Nothing is drawn without a user. The split lets `Review` rely on a reviewer and call its hooks
  // unconditionally.
  return user && <Review reviewer={user} />;
});

function Review({ reviewer }: { reviewer: AuthUser }) {
  const navigation = useNavigation();
  // Worked out once, when the screen opens. The week stays until the reviewer picks another one,
  // even if a new week begins meanwhile.
  const [weekStart, setWeekStart] = useState(() => getWeekStart(new Date()));
  // Kept between draws because `pieces` and the memoised `GroupPiece` compare the store by
  // identity. A new store on each draw would defeat both.
  const week = useMemo(() => reviewWeek(reviewer, weekStart), [reviewer, weekStart]);
  const { data, ...loaded } = useLoaded(week);
  // `createPlaces` is passed uncalled, so React runs it once and keeps the function it returns for
  // as long as the screen lives. The cards and the queue in `open` must both go through this same
  // function to agree on their order.
  const [inPlace] = useState(createPlaces);
  const [questions] = useState(createQuestions);
  const columns = useColumns();
  // Stays undefined until the week has loaded. The pieces depend on the number of columns too, so
  // they are cut again when that changes.
  const pieces = useMemo(
    () => data && piecesOf(inPlace(week, data.groups), columns),
    [data, inPlace, week, columns],
  );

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
              <IconButton icon="refresh" label="Refresh" onPress={loaded.refresh} />
            </Row>
          }
        />
      }
    >
      <LoadedList
        {...loaded}
        arePieces
        data={pieces}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        linesAtOnce={columns === 1 ? 2 : 1}
        failedMessage="Could not load timesheets. Please try again."
        keyOf={({ key }) => key}
        renderItem={({ card: group, first, count }) =>
          group ? <GroupPiece {...{ group, first, count, week, inPlace, questions }} /> : <></>
        }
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
          <WeekChooser weekStart={weekStart} onChange={setWeekStart} daySummary={data?.summary.days ?? []} />
          {data && <Figures week={data} />}
          <EarlierWeeks {...{ reviewer, weekStart }} onOpen={setWeekStart} />
        </Column>
      </LoadedList>
      <ReviewSheets week={week} questions={questions} />
    </Screen>
  );
}

/**
 * Pending entries and seconds are summed over the groups, while the approved count comes from the
 * summary. Groups with 2 and 3 pending entries give 5, and a week without groups gives 0.
 */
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

interface EarlierWeeksProps {
  reviewer: AuthUser;
  weekStart: Date;
  /**
   * Gets the start of the week that contains `since`, not `since` itself, because the screen's
   * `weekStart` has to be the beginning of a week.
   */
  onOpen: (weekStart: Date) => void;
}

function EarlierWeeks({ reviewer, weekStart, onOpen }: EarlierWeeksProps) {
  // The empty object stands in while nothing has loaded, so both values are undefined and no
  // notice appears.
  const { since, count } = useLoaded(waitingBefore(reviewer, weekStart)).data ?? {};
  // A count of 0 hides the notice too, as does a missing date, since there would be no week to
  // open.
  if (!since || !count) return null;
  return (
    <TouchableCard onPress={() => onOpen(getWeekStart(since))}>
      <Row gap="sm">
        <Icon name="time-outline" color="alert" />
        <Text fill weight="semiBold">
          {countOf(count, 'pending entry from an earlier week', 'pending entries from earlier weeks')}
        </Text>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}

interface GroupPieceProps {
  group: ReviewGroup;
  /**
   * `first` and `count` are passed as two numbers because `memo` compares props one by one. A
   * `piece` object made in `renderItem` would be new each time and force a redraw.
   */
  first: number;
  count: number;
  week: ReviewStore;
  inPlace: ReturnType<typeof createPlaces>;
  questions: Questions;
}

/** A part of a provider's card. A change in another card doesn't draw it again, since a week can have sixty. */
const GroupPiece = memo(function GroupPiece({
  group,
  first,
  count,
  week,
  inPlace,
  questions,
}: GroupPieceProps) {
  const { navigate } = useNavigation();

  /** Opens a timesheet with the whole queue, so that the reviewer can go on to the next one from there. */
  function open({ id }: Timesheet) {
    // Read from the store at the moment of the press. This way the piece needn't take the whole
    // week as a prop, which would redraw it on changes in other cards.
    const groups = week.current()?.groups ?? [];
    // Holds the ids of all groups and statuses, not just those of this card or the pending ones.
    const entryIds = inPlace(week, groups).flatMap(({ entries }) => entries.map((entry) => entry.id));
    // `indexOf` gives -1 if the entry has left the week meanwhile, and this is raised to 0. In a
    // queue of a, b, c, opening b passes index 1.
    navigate('TimesheetDetail', { entryId: id, entryIds, queueIndex: Math.max(entryIds.indexOf(id), 0) });
  }
  return (
    <ProviderCard
      {...group}
      piece={{ first, count }}
      onEntryPress={open}
      onApprove={(entry) => askToApprove(entry, () => questions.change({ approving: { entry, group } }))}
      onReject={(entry) => questions.change({ rejecting: entry })}
      onApproveAll={() => questions.change({ approvingAll: group })}
      onRejectAll={() => askRejectAll(week, group)}
    />
  );
});
