/*
 * Lists the shifts that `linkableShifts` returns for one provider and answers the picker with the
 * one that is pressed. The provider and the asking field arrive as route parameters. Shifts still
 * to come are filtered out by `hasBegun` before the list gets them, so the empty state also
 * appears if those were the only ones.
 */
import type { LinkableShift } from '@/api/timesheets/queries';
import { linkableShifts } from '@/api/timesheets/reads';
import { answer } from '@/components/editors/usePicker';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateTime24 } from '@/lib/time/time24';
import { shortZoneNameAt } from '@/lib/time/zoneTime';
import { serverTime } from '@/services/serverClock';

import type { TimesheetRoutes } from '../routes';
import { linkShiftPicker } from './linkedShift';

/** Chooses one of a provider's shifts that have no timesheet yet. */
export function LinkShiftPickerScreen({
  route,
  navigation,
}: ScreenProps<TimesheetRoutes, 'LinkShiftPicker'>) {
  const { contractorUserId, fieldKey } = route.params;
  const shifts = useLoaded(linkableShifts(contractorUserId));

  const pick = (shift: LinkableShift) => answer(navigation, linkShiftPicker, fieldKey, shift);
  return (
    <Screen scroll={false} header={<ScreenHeader title="Link Shift" onBack={navigation.goBack} />}>
      <LoadedList
        {...shifts}
        data={shifts.data?.filter(hasBegun)}
        isCard
        failedMessage="Failed to load shifts"
        keyOf={({ shiftId }) => shiftId}
        renderItem={(shift) => (
          <ListRow
            title={shift.eventName || 'Event'}
            subtitle={[timesOf(shift), shift.role].filter(Boolean).join('\n')}
            onPress={() => pick(shift)}
          />
        )}
        empty={
          <EmptyState
            icon="calendar-outline"
            title="No recent shifts found for this provider."
            message={
              'Shifts with hours aren\'t listed. If those were rejected, open them and tap "Reinstate".'
            }
          />
        }
      />
    </Screen>
  );
}

/** A shift that hasn't begun can't have any hours yet. */
function hasBegun({ start }: LinkableShift): boolean {
  // A shift without a start stays listed, and one that starts at this very moment counts as begun.
  // An unreadable start parses to NaN, which fails the comparison and hides the shift.
  return !start || Date.parse(start) <= serverTime();
}

function timesOf({ start, end, eventTz }: LinkableShift): string {
  // Without a start the end isn't shown either, even if it is known.
  if (!start) return 'Time unknown';
  // A missing end becomes a question mark, so the text has the form "start – ? zone". The zone's
  // short name is looked up at the start and stands for both times.
  const [from, to] = [start, end].map((time) => (time ? formatDateTime24(time, eventTz) : '?'));
  return `${from} – ${to} ${shortZoneNameAt(start, eventTz)}`;
}
