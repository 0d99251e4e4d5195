/*
 * Shows one timesheet and works out what the viewer may do with it. The loaded entry and the
 * signed-in user give the viewer's role; the role and the entry then decide the next step in the
 * footer and whether Edit can be pressed, and both go on to Facts and Records. The route may also
 * carry a queue of entries, which is passed on with the other params to the action bar.
 */
import { timesheet } from '@/api/timesheets/reads';
import { Column } from '@/components/basics/Box';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { TimesheetRoutes } from '../routes';
import { ActionBar } from './detail/ActionBar';
import { Facts } from './detail/Facts';
import { Records } from './detail/Records';
import { mayEdit, nextStepOf, viewerOf } from './detail/rights';

/** All about one timesheet, for its owner and its reviewer. */
export function TimesheetDetailScreen({
  route: { params },
  navigation,
}: ScreenProps<TimesheetRoutes, 'TimesheetDetail'>) {
  // queueIndex counts from 0: index 2 in a queue of 7 shows as "3 of 7". A queue of one shows no
  // position.
  const { entryId, entryIds = [], queueIndex = 0 } = params;
  const { user, userProfile } = useAuth();
  // The hook must run on each render, so a missing id becomes null here and gets its own message
  // further down, apart from a failed load.
  const loaded = useLoaded(entryId ? timesheet(entryId) : null);
  const { data: entry } = loaded;
  // Stays at 'reader' until both the entry and the user are there. Only a timeReview of exactly
  // true counts, so a profile that is absent passes false.
  const viewer = entry && user ? viewerOf(entry, user, userProfile?.timeReview === true) : 'reader';
  const step = entry && nextStepOf(entry, viewer);

  return (
    <Screen
      {...loaded}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Timesheet"
          subtitle={entryIds.length > 1 ? `${queueIndex + 1} of ${entryIds.length}` : undefined}
          onBack={navigation.goBack}
          rightLabel="Edit"
          onRightPress={
            entry && mayEdit(entry, viewer)
              ? () => navigation.navigate('TimesheetReviewerEdit', { entryId })
              : undefined
          }
        />
      }
      footer={step && <ActionBar step={step} entry={entry} queue={params} />}
    >
      {entry ? (
        <Columns most={2}>
          <Column gap="md">
            <Facts entry={entry} viewer={viewer} />
          </Column>
          <Records entry={entry} viewer={viewer} />
        </Columns>
      ) : entryId ? (
        <NotLoaded
          {...loaded}
          failedTitle="Could not load this timesheet."
          empty={<EmptyState icon="alert-circle-outline" title="This timesheet could not be loaded." />}
        />
      ) : (
        <EmptyState icon="alert-circle-outline" title="Missing timesheet id" />
      )}
    </Screen>
  );
}
