import { FlashList, type FlashListProps } from '@shopify/flash-list';
import { useMemo, type ReactElement } from 'react';
import { RefreshControl, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import type { CadIncidentRow, CadUnitRow, IncidentLocationRow } from '@/api/dispatch/board';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { useIsTight } from '@/components/basics/useTextRoom';
import { MeasuredCell } from '@/components/lists/MeasuredCell';
import { clearOf } from '@/components/screen/clearOf';
import { EmptyState } from '@/components/states/EmptyState';
import type { BoardRows } from '@/contexts/dispatch/board';
import { useBoardLoading, useOnBoard } from '@/contexts/dispatch/BoardProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { spacing } from '@/theme/tokens';

import { IncidentCard } from './IncidentCard';
import { UnitCard } from './UnitCard';
import { groupUnitSections } from './unitSections';

/** From this level on, people also see completed incidents. */
const SEES_COMPLETED = 5;

interface BoardListProps {
  /** The height that the header covers. */
  top: number;
}

export function IncidentList({ top, onOpen }: BoardListProps & { onOpen: (incidentId: string) => void }) {
  const { userProfile } = useAuth();
  const seesCompleted = (userProfile?.levelNumber ?? 0) >= SEES_COMPLETED;
  return (
    <CardList
      top={top}
      lines={useOrder(({ incidents }) => incidentLines(incidents, seesCompleted))}
      renderHeading={({ heading }) => <CompletedLine title={heading} />}
      renderCard={(id) => <IncidentCard incidentId={id} onPress={onOpen} />}
      empty={<EmptyState icon="shield-outline" title="Queue Clear" message="No active incidents" />}
    />
  );
}

interface Heading {
  heading: string;
  count: number;
}

/** A card's line holds only the id of its record, which the card follows by itself. */
type Line = { id: string } | Heading;

const keyOf = (line: Line) => ('heading' in line ? line.heading : line.id);
const kindOf = (line: Line) => ('heading' in line ? 'heading' : 'card');

interface CardListProps extends BoardListProps {
  lines: Line[];
  renderHeading: (heading: Heading) => ReactElement;
  renderCard: (id: string) => ReactElement;
  empty: ReactElement;
}

function CardList({ top, lines, renderHeading, renderCard, empty }: CardListProps) {
  return (
    <FlashList
      data={lines}
      keyExtractor={keyOf}
      getItemType={kindOf}
      renderItem={({ item }) => ('heading' in item ? renderHeading(item) : renderCard(item.id))}
      ListEmptyComponent={empty}
      {...useListFrame(top)}
    />
  );
}

/** The order of a list's lines. Cards follow their own records, so the list is drawn anew only when this changes. */
function useOrder<Order>(order: (rows: BoardRows) => Order): Order {
  const written = useOnBoard((state) => JSON.stringify(order(state)));
  return useMemo(() => JSON.parse(written) as Order, [written]);
}

function incidentLines(incidents: CadIncidentRow[], seesCompleted: boolean): Line[] {
  const isDone = ({ status }: CadIncidentRow) => status === 'Completed';
  const open = incidents.filter((incident) => !isDone(incident)).map(({ id }) => ({ id }));
  const done = seesCompleted ? incidents.filter(isDone).map(({ id }) => ({ id })) : [];
  return done.length > 0 ? [...open, { heading: 'COMPLETED', count: done.length }, ...done] : open;
}

function CompletedLine({ title }: { title: string }) {
  return (
    <Column style={{ paddingTop: spacing.sm }}>
      <SectionTitle title={title} />
    </Column>
  );
}

export function UnitList({ top, onOpen }: BoardListProps & { onOpen: (unitId: string) => void }) {
  return (
    <CardList
      top={top}
      lines={useOrder(({ units }) => unitLines(units))}
      renderHeading={({ heading, count }) => (
        <Column style={{ paddingTop: spacing.sm }}>
          <SectionTitle title={`${heading} (${count})`} />
        </Column>
      )}
      renderCard={(id) => <UnitCard unitId={id} onPress={onOpen} />}
      empty={<EmptyState icon="car-outline" title="No Units" />}
    />
  );
}

const unitLines = (units: CadUnitRow[]): Line[] =>
  groupUnitSections(units).flatMap(({ title, data }) => [
    { heading: title, count: data.length },
    ...data.map(({ id }) => ({ id })),
  ]);

export function LocationList({ top }: BoardListProps) {
  const locations = useOnBoard((state) => state.locations);
  return (
    <FlashList
      data={locations}
      keyExtractor={(location) => location.bubble_id}
      renderItem={({ item }) => <LocationCard location={item} />}
      ListEmptyComponent={<EmptyState icon="location-outline" title="No Locations" />}
      {...useListFrame(top)}
    />
  );
}

function LocationCard({ location }: { location: IncidentLocationRow }) {
  const { name, lat, lng, zone_grid: zone, location_type: type } = location;
  const isTight = useIsTight();
  const badge = type ? <Badge label={type.replaceAll('_', ' ')} /> : null;
  return (
    <Card isRow gap={12} pad={12}>
      <Icon
        name={lat === null ? 'location-outline' : 'location'}
        size={24}
        color={lat === null ? 'iconMuted' : 'primary'}
      />
      <Column fill gap={2}>
        <Text weight="semiBold">{name}</Text>
        {zone ? <Text color="textSecondary">{zone}</Text> : null}
        {lat !== null && lng !== null && (
          <Text size="note" color="textQuiet">
            {`${lat.toFixed(5)}, ${lng.toFixed(5)}`}
          </Text>
        )}
        {isTight && badge}
      </Column>
      {!isTight && badge}
    </Card>
  );
}

function useListFrame(top: number) {
  const insets = useSafeAreaInsets();
  const { isRefreshing, refresh } = useBoardLoading();
  const spinner = useColor('primary');
  const refreshControl = (
    <RefreshControl
      refreshing={isRefreshing}
      onRefresh={refresh}
      tintColor={spinner}
      progressViewOffset={top}
    />
  );
  const contentContainerStyle: ViewStyle = {
    paddingTop: top,
    paddingHorizontal: spacing.md,
    paddingBottom: insets.bottom + spacing.lg,
  };
  return {
    refreshControl,
    // The list's own `style` would apply to a frame around the part that scrolls.
    overrideProps: { style: clearOf(top, insets.bottom) },
    contentContainerStyle,
    ItemSeparatorComponent: Gap,
    CellRendererComponent: MeasuredCell,
    // A new incident comes into view at the top of the list, and pushes the others down.
    maintainVisibleContentPosition: STAYS_AT_TOP,
    keyboardShouldPersistTaps: 'handled',
  } satisfies Partial<FlashListProps<unknown>>;
}

const STAYS_AT_TOP = { disabled: true };
const Gap = () => <View style={{ height: spacing.sm }} />;
