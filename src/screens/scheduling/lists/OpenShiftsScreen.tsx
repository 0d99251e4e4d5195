/*
 * Lists the open shifts that one query returns, with their number above them. The rows and the
 * number come from the same data, so they can't disagree. The remaining load state goes to the
 * list as it is.
 */
import { openAdminShifts } from '@/api/scheduling/shifts/adminShifts';
import { Text } from '@/components/basics/Text';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { countOf } from '@/lib/text/countOf';

import { ListedShift, ShiftListScreen } from './ShiftList';

/** The open shifts of all events, from now on. */
export function OpenShiftsScreen() {
  // Data is undefined until something is loaded. The number is left out then and also for an empty
  // list, where the empty state speaks instead.
  const { data: shifts, ...loaded } = useLoaded(openAdminShifts());
  return (
    <ShiftListScreen title="Open Shifts">
      <LoadedList
        {...loaded}
        data={shifts}
        columns={useColumns()}
        keyOf={({ shiftId }) => shiftId}
        maxWidth={FRAME_WIDTHS.wide}
        renderItem={(shift) => <ListedShift shift={shift} />}
        empty={
          <EmptyState
            icon="briefcase-outline"
            title="No open shifts"
            message="All shifts are currently assigned."
          />
        }
      >
        {shifts?.length ? <Text color="textQuiet">{countOf(shifts.length, 'open shift')}</Text> : undefined}
      </LoadedList>
    </ShiftListScreen>
  );
}
