import { useNavigation } from '@react-navigation/native';

import { Card } from '@/components/basics/Card';
import { CurrentShiftCard } from '@/components/shifts/CurrentShiftCard';
import { ErrorState } from '@/components/states/ErrorState';
import { useRefresh } from '@/contexts/data/useRefresh';
import { useShift } from '@/contexts/shifts/ShiftProvider';

import { HomePart } from './HomePart';

/** The shift that the provider works, or the one that comes next. */
export function NextShift() {
  const { navigate } = useNavigation();
  const { activeShift, isLoadingShift, couldNotLoadShifts, refreshCurrentShift } = useShift();
  const { isRefreshing, refresh } = useRefresh(refreshCurrentShift);
  const isUnknown = !activeShift && couldNotLoadShifts;
  return (
    <HomePart title={activeShift && !activeShift.isUpcoming ? 'Current shift' : 'Next shift'}>
      {isUnknown ? (
        <Card pad={0} gap={0}>
          <ErrorState onRetry={refresh} retrying={isRefreshing} />
        </Card>
      ) : (
        <CurrentShiftCard
          shift={activeShift}
          loading={isLoadingShift && !activeShift}
          onPress={() =>
            activeShift && navigate('EventPage', { shiftId: activeShift.shiftId, shift: activeShift })
          }
        />
      )}
    </HomePart>
  );
}
