import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { ListRow } from '../../components/ListRow';
import { RowGroup } from '../../components/RowGroup';
import { useHeader } from '../../contexts/HeaderProvider';
import { useSchedulingTab } from '../../contexts/SchedulingTabProvider';
import { takeSystemBack } from '../../services/systemBack';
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

  if (showsPast) return <ShiftList key="past" filter="past" emptyTitle="No previous shifts found." />;
  return (
    <ShiftList key="upcoming" filter="upcoming" emptyTitle="No upcoming shifts scheduled.">
      <RowGroup>
        <ListRow
          icon="time-outline"
          title={PAST.title}
          subtitle="What you have worked so far"
          onPress={() => setShiftsSelectedCategory(PAST)}
        />
      </RowGroup>
    </ShiftList>
  );
}
