import { useNavigation } from '@react-navigation/native';

import { classifyRecentShifts } from '@/api/shifts/recent';
import type { Shift } from '@/api/shifts/shift';
import { eventsMissingEquipment } from '@/api/turnout/turnouts';
import { Card } from '@/components/basics/Card';
import { CountBadge } from '@/components/basics/CountBadge';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ListRow } from '@/components/lists/ListRow';
import { CurrentShiftCard } from '@/components/shifts/CurrentShiftCard';
import { ErrorState } from '@/components/states/ErrorState';
import { WrongClockLine } from '@/components/states/WrongClockLine';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';

import { CATEGORIES, type CategoryProps, type ShiftsCategory } from './categories';
import { RecentShiftsBanner, type RecentEntry } from './RecentShiftsBanner';
import { StartAdminTimesheet } from './StartAdminTimesheet';

interface ShiftsHubProps extends CategoryProps {
  /** The provider's shifts from last week on, also those still ahead, without the pinned one. */
  past: Shift[];
  onOpen: (category: ShiftsCategory) => void;
}

/** The first page of the Shifts tab: what is being worked, what was left open, and the way to everything else. */
export function ShiftsHub({
  pinned,
  upcoming,
  past,
  trading,
  appointments,
  openShift,
  onOpen,
  ...refreshing
}: ShiftsHubProps) {
  const { oldSince, couldNotLoadShifts } = useShift();
  const { navigate } = useNavigation();
  const recent = useRecent(past);

  function open(entry: RecentEntry): void {
    if (entry.variant !== 'equipment') return openShift(entry.shift);
    const { eventId, eventName } = entry;
    navigate('CrewTurnoutList', { eventId, eventName });
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      refresh={refreshing.refresh}
      isRefreshing={refreshing.isRefreshing}
      oldSince={oldSince}
    >
      <WrongClockLine />
      {couldNotLoadShifts && (
        <Card pad={0} gap={0}>
          <ErrorState onRetry={refreshing.refresh} retrying={refreshing.isRefreshing} />
        </Card>
      )}
      {pinned && <CurrentShiftCard shift={pinned} loading={false} onPress={() => openShift(pinned)} />}
      <RecentShiftsBanner entries={recent} onPress={open} />
      <StartAdminTimesheet />
      <Columns most={2}>
        {CATEGORIES.map((category) => (
          <CategoryCard
            key={category.key}
            category={category}
            count={category.countOf?.({ upcoming, trading, appointments }) ?? 0}
            onPress={() => onOpen(category)}
          />
        ))}
      </Columns>
    </Screen>
  );
}

/** The provider's recent shifts. Users who run events also get the events whose equipment isn't all returned. */
function useRecent(past: Shift[]): RecentEntry[] {
  const { user, userProfile } = useAuth();
  const worked = past.filter(({ clockOutTime }) => clockOutTime);
  const eventIds = [...new Set(worked.flatMap(({ eventId }) => eventId || []))].sort();
  const runsEvents = userProfile?.eventOps || userProfile?.dispatchConsole;
  const missing = useLoaded(
    runsEvents && user?.userId ? eventsMissingEquipment(user.userId, eventIds) : null,
  );
  return [
    ...(missing.data ?? []).map((event) => ({ ...event, variant: 'equipment' as const })),
    ...classifyRecentShifts(past),
  ];
}

interface CategoryCardProps {
  category: ShiftsCategory;
  count: number;
  onPress: () => void;
}

function CategoryCard({ category: { title, description, icon }, count, onPress }: CategoryCardProps) {
  return (
    <Card pad={0} gap={0} padY="sm" style={{ overflow: 'hidden' }}>
      <ListRow
        icon={icon}
        title={title}
        subtitle={description}
        badge={count > 0 ? <CountBadge count={count} /> : undefined}
        onPress={onPress}
      />
    </Card>
  );
}
