import { useFocusEffect, useNavigation, useRoute, type RouteProp } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent } from 'react';

import { seedVenueEventCounts } from '@/api/scheduling/events/venueCounts';
import { shiftsAhead } from '@/api/shifts/activeShift';
import { partitionShiftLists } from '@/api/shifts/lists';
import type { Shift } from '@/api/shifts/shift';
import { useSettledTaps } from '@/components/screen/SettledTaps';
import { CardSheets } from '@/components/shifts/ShiftSheets';
import { useRefresh } from '@/contexts/data/useRefresh';
import { useShiftTrading } from '@/contexts/marketplace/useShiftTrading';
import { useAppointments } from '@/contexts/projects/useAppointments';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHeader } from '@/contexts/shell/HeaderProvider';
import { useSchedulingTab } from '@/contexts/shell/SchedulingTabProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { afterStart } from '@/lib/state/afterStart';
import { useServerNow } from '@/contexts/data/useServerNow';
import { changed } from '@/services/data/reads';
import { takeSystemBack } from '@/services/device/systemBack';

import { CATEGORIES, type CategoryProps, type Counted } from './tab/categories';
import { ShiftsHub } from './tab/ShiftsHub';

/** The tab with the provider's shifts: a first page that leads to its parts, each of which fills the screen. */
export function ShiftsScreen() {
  const { navigate } = useNavigation();
  const { activeShift, upcomingShifts, refreshCurrentShift } = useShift();
  const trading = useShiftTrading();
  const appointments = useAppointments();
  const refreshing = useRefresh(() => {
    changed('marketplace');
    changed('hviv-appointments');
    return refreshCurrentShift();
  });
  const now = useServerNow();
  useFocusEffect(useCallback(() => void refreshCurrentShift(), [refreshCurrentShift]));
  const { user } = useAuth();
  useEffect(() => afterStart(() => void seedVenueEventCounts()), [user]);

  const ahead = shiftsAhead(upcomingShifts, now);
  const { past, ...lists } = partitionShiftLists(activeShift, ahead, upcomingShifts, now);
  const openShift = (shift: Shift) => navigate('EventPage', { shiftId: shift.shiftId, shift });

  const [category, open] = useOpenCategory({ upcoming: lists.upcoming, trading, appointments });
  useSettledTaps(category?.key ?? '');
  const shifts: CategoryProps = {
    ...lists,
    trading,
    appointments,
    openShift,
    openCategory: open,
    ...refreshing,
  };
  return (
    <CardSheets>
      {category ? (
        <category.Content {...shifts} />
      ) : (
        <ShiftsHub
          {...shifts}
          past={past}
          onOpen={({ key, screen }) => (screen ? navigate(screen) : open(key))}
        />
      )}
    </CardSheets>
  );
}

/** The open part of the Shifts tab, and how to open one. The header shows its title and leads back. */
function useOpenCategory(shifts: Counted) {
  const { shiftsSelectedCategory: selected, setShiftsSelectedCategory: select } = useSchedulingTab();
  const { setTabBarHidden } = useHeader();
  const category = CATEGORIES.find(({ key }) => key === selected?.key);

  function open(key: string): void {
    const found = CATEGORIES.find((category) => category.key === key);
    if (found) select({ key, title: found.title, count: found.countOf?.(shifts) });
  }

  useAskedCategory(open);

  const count = category?.countOf?.(shifts);
  const recount = useEffectEvent(() => selected && open(selected.key));
  useEffect(() => void recount(), [count]);

  const isOpen = category !== undefined;
  useFocusEffect(
    useCallback(() => {
      if (!isOpen) return;
      setTabBarHidden(true);
      const giveSystemBack = takeSystemBack(() => select(null));
      return () => {
        setTabBarHidden(false);
        giveSystemBack();
      };
    }, [isOpen, setTabBarHidden, select]),
  );
  return [category, open] as const;
}

type TabRoute = RouteProp<{ ShiftsTab: { initialCategory?: string } | undefined }, 'ShiftsTab'>;

/** Opens the part to which a notification or another screen leads, once. */
function useAskedCategory(open: (key: string) => void): void {
  const navigation = useNavigation();
  const asked = useRoute<TabRoute>().params?.initialCategory;
  const take = useEffectEvent((key: string) => {
    open(key);
    navigation.setParams({ initialCategory: undefined });
  });
  useEffect(() => {
    if (asked) take(asked);
  }, [asked]);
}
