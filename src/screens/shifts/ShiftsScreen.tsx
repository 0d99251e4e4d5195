import { useFocusEffect } from '@react-navigation/native';
import { useCallback, type ReactElement } from 'react';

import { shiftsAhead } from '../../api/shifts/activeShift';
import { pastShifts } from '../../api/shifts/reads';
import { ListRow } from '../../components/lists/ListRow';
import { RowGroup } from '../../components/lists/RowGroup';
import { useAuth } from '../../contexts/session/AuthProvider';
import { useHeader } from '../../contexts/shell/HeaderProvider';
import { useSchedulingTab } from '../../contexts/shell/SchedulingTabProvider';
import { useShift } from '../../contexts/shifts/ShiftProvider';
import { useLoaded } from '../../contexts/data/useLoaded';
import { useRefresh } from '../../contexts/data/useRefresh';
import { takeSystemBack } from '../../services/device/systemBack';
import { ShiftList } from './ShiftList';

const PAST = { key: 'previous_shifts', title: 'Previous Shifts' };

/** The signed-in provider's own shifts: those that come, and behind a row those that were. */
export function ShiftsScreen() {
  const { shiftsSelectedCategory, setShiftsSelectedCategory } = useSchedulingTab();
  const { setTabBarHidden } = useHeader();
  const showsPast = shiftsSelectedCategory?.key === PAST.key;

  useFocusEffect(
    useCallback(() => {
      if (!showsPast) return;
      setTabBarHidden(true);
      const giveSystemBack = takeSystemBack(() => setShiftsSelectedCategory(null));
      return () => {
        setTabBarHidden(false);
        giveSystemBack();
      };
    }, [showsPast, setTabBarHidden, setShiftsSelectedCategory]),
  );

  if (showsPast) return <PastShifts />;
  return (
    <ShiftsAhead>
      <RowGroup>
        <ListRow
          icon="time-outline"
          title={PAST.title}
          subtitle="What you have worked so far"
          onPress={() => setShiftsSelectedCategory(PAST)}
        />
      </RowGroup>
    </ShiftsAhead>
  );
}

function PastShifts() {
  const userId = useAuth().user?.userId ?? '';
  const shifts = useLoaded(pastShifts(userId));
  return <ShiftList {...shifts} emptyTitle="No previous shifts found." />;
}

function ShiftsAhead({ children }: { children: ReactElement }) {
  const { upcomingShifts, isLoadingShift, couldNotLoadShifts, refreshCurrentShift } = useShift();
  const refreshing = useRefresh(refreshCurrentShift);
  useFocusEffect(useCallback(() => void refreshCurrentShift(), [refreshCurrentShift]));

  const shifts = shiftsAhead(upcomingShifts);
  return (
    <ShiftList
      {...refreshing}
      data={isLoadingShift && shifts.length === 0 ? undefined : shifts}
      failed={couldNotLoadShifts}
      emptyTitle="No upcoming shifts scheduled."
    >
      {children}
    </ShiftList>
  );
}
