import { CurrentShiftCard } from '@/components/shifts/CurrentShiftCard';
import { useShift } from '@/contexts/shifts/ShiftProvider';

import { DayList } from './DayList';
import type { CategoryProps } from './categories';
import { OwnShiftCard } from './market/OwnShiftCard';

/** The provider's next shifts, below the one that they work. */
export function UpcomingCategory({ pinned, upcoming, openShift, isRefreshing, refresh }: CategoryProps) {
  const { isLoadingShift, couldNotLoadShifts, oldSince } = useShift();
  return (
    <DayList
      isRefreshing={isRefreshing}
      refresh={refresh}
      failed={couldNotLoadShifts}
      oldSince={oldSince}
      shifts={isLoadingShift && upcoming.length === 0 ? undefined : upcoming}
      emptyTitle="No upcoming shifts scheduled."
      renderShift={(shift) => <OwnShiftCard shift={shift} onPress={() => openShift(shift)} />}
    >
      {pinned ? (
        <CurrentShiftCard shift={pinned} loading={false} onPress={() => openShift(pinned)} />
      ) : undefined}
    </DayList>
  );
}
