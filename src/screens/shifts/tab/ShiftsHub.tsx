import { classifyRecentShifts } from '../../../api/shifts/recent';
import { Column } from '../../../components/basics/Box';
import { CountBadge } from '../../../components/basics/CountBadge';
import { Columns } from '../../../components/screen/Columns';
import { FRAME_WIDTHS } from '../../../components/screen/frameWidths';
import { Screen } from '../../../components/screen/Screen';
import { ListRow } from '../../../components/lists/ListRow';
import { CurrentShiftCard } from '../../../components/shifts/CurrentShiftCard';
import { useShift } from '../../../contexts/shifts/ShiftProvider';
import { CATEGORIES, type CategoryProps, type ShiftsCategory } from './categories';
import { RecentShiftsBanner } from './RecentShiftsBanner';

interface ShiftsHubProps extends CategoryProps {
  onOpen: (category: ShiftsCategory) => void;
}

/** The first page of the Shifts tab: what is being worked, what was left open, and the way to everything else. */
export function ShiftsHub({ pinned, upcoming, openShift, isRefreshing, refresh, onOpen }: ShiftsHubProps) {
  const { upcomingShifts, oldSince } = useShift();
  const recent = classifyRecentShifts(upcomingShifts, pinned?.shiftId);
  return (
    <Screen maxWidth={FRAME_WIDTHS.wide} onRefresh={refresh} refreshing={isRefreshing} oldSince={oldSince}>
      {pinned && <CurrentShiftCard shift={pinned} loading={false} onPress={() => openShift(pinned)} />}
      <RecentShiftsBanner entries={recent} onPressShift={openShift} />
      <Columns most={2}>
        {CATEGORIES.map((category) => (
          <CategoryCard
            key={category.key}
            category={category}
            count={category.countOf?.({ upcoming }) ?? 0}
            onPress={() => onOpen(category)}
          />
        ))}
      </Columns>
    </Screen>
  );
}

interface CategoryCardProps {
  category: ShiftsCategory;
  count: number;
  onPress: () => void;
}

function CategoryCard({ category: { title, description, icon }, count, onPress }: CategoryCardProps) {
  return (
    <Column background="surface" border radius="lg" padY="sm" style={{ overflow: 'hidden' }}>
      <ListRow
        icon={icon}
        title={title}
        subtitle={description}
        badge={count > 0 ? <CountBadge count={count} /> : undefined}
        onPress={onPress}
      />
    </Column>
  );
}
