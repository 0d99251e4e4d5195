import { useMemo } from 'react';
import { FlatList, RefreshControl, SectionList, type FlatListProps, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import type { CadIncidentRow, IncidentLocationRow } from '../../../api/dispatch/board';
import { Column, Row } from '../../../components/basics/Box';
import { Divider } from '../../../components/basics/Divider';
import { Icon } from '../../../components/basics/Icon';
import { Text } from '../../../components/basics/Text';
import { useColor } from '../../../components/basics/useColor';
import { useIsTight } from '../../../components/timesheets/useTextRoom';
import { EmptyState } from '../../../components/states/EmptyState';
import type { BoardState } from '../../../contexts/dispatch/board';
import { useBoard, useOnBoard } from '../../../contexts/dispatch/BoardProvider';
import { useAuth } from '../../../contexts/session/AuthProvider';
import { spacing } from '../../../theme/tokens';

import { IncidentCard } from './IncidentCard';
import { UnitCard } from './UnitCard';
import { groupUnitSections } from './unitSections';

/** From this level on people also see what is done. */
const SEES_COMPLETED = 5;

interface BoardListProps {
  /** What the header covers. */
  top: number;
}

export function IncidentList({ top, onOpen }: BoardListProps & { onOpen: (incidentId: string) => void }) {
  const { userProfile } = useAuth();
  const seesCompleted = (userProfile?.levelNumber ?? 0) >= SEES_COMPLETED;
  const lines = useOrder(({ incidents }) => incidentLines(incidents, seesCompleted));
  return (
    <FlatList
      data={lines}
      keyExtractor={(line) => line}
      renderItem={({ item }) =>
        item === COMPLETED ? <CompletedLine /> : <IncidentCard incidentId={item} onPress={onOpen} />
      }
      ListEmptyComponent={
        <EmptyState icon="shield-outline" title="Queue Clear" message="No active incidents" />
      }
      {...useListFrame(top)}
    />
  );
}

/** What stands where. The cards follow their own rows, so a list is drawn anew only when its order changes. */
function useOrder<Order>(order: (state: BoardState) => Order): Order {
  const written = useOnBoard((state) => JSON.stringify(order(state)));
  return useMemo(() => JSON.parse(written) as Order, [written]);
}

/** Stands between the open and the completed ones. */
const COMPLETED = 'completed';

function incidentLines(incidents: CadIncidentRow[], seesCompleted: boolean): string[] {
  const isDone = ({ status }: CadIncidentRow) => status === 'Completed';
  const open = incidents.filter((incident) => !isDone(incident)).map(({ id }) => id);
  const done = seesCompleted ? incidents.filter(isDone).map(({ id }) => id) : [];
  return done.length > 0 ? [...open, COMPLETED, ...done] : open;
}

function CompletedLine() {
  return (
    <Row gap="sm" padY="sm">
      <Column fill>
        <Divider />
      </Column>
      <Text size="caption" weight="semiBold" color="textQuiet" heading={2}>
        COMPLETED
      </Text>
      <Column fill>
        <Divider />
      </Column>
    </Row>
  );
}

export function UnitList({ top, onOpen }: BoardListProps & { onOpen: (unitId: string) => void }) {
  const sections = useOrder(({ units }) =>
    groupUnitSections(units).map(({ title, data }) => ({ title, data: data.map(({ id }) => id) })),
  );
  return (
    <SectionList
      sections={sections}
      keyExtractor={(unitId) => unitId}
      stickySectionHeadersEnabled={false}
      renderSectionHeader={({ section: { title, data } }) => (
        <Text size="caption" weight="bold" color="textQuiet" heading={2} style={{ paddingTop: spacing.sm }}>
          {`${title} (${data.length})`}
        </Text>
      )}
      renderItem={({ item }) => <UnitCard unitId={item} onPress={onOpen} />}
      ListEmptyComponent={<EmptyState icon="car-outline" title="No Units" />}
      {...useListFrame(top)}
    />
  );
}

export function LocationList({ top }: BoardListProps) {
  const locations = useOnBoard((state) => state.locations);
  return (
    <FlatList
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
  const badge = type ? (
    <Row>
      <Column padX="sm" padY={2} background="surface" border style={{ borderRadius: 6 }}>
        <Text size="caption" color="textSecondary">
          {type.replaceAll('_', ' ')}
        </Text>
      </Column>
    </Row>
  ) : null;
  return (
    <Row gap={12} pad={12} background="card" border radius="md">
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
    </Row>
  );
}

function useListFrame(top: number) {
  const insets = useSafeAreaInsets();
  const board = useBoard();
  const isRefreshing = useOnBoard((state) => state.isRefreshing);
  const spinner = useColor('primary');
  const refreshControl = (
    <RefreshControl
      refreshing={isRefreshing}
      onRefresh={board.refresh}
      tintColor={spinner}
      progressViewOffset={top}
    />
  );
  const contentContainerStyle: ViewStyle = {
    flexGrow: 1,
    gap: spacing.sm,
    paddingTop: top,
    paddingHorizontal: spacing.md,
    paddingBottom: insets.bottom + spacing.lg,
  };
  return {
    refreshControl,
    contentContainerStyle,
    initialNumToRender: 12,
    windowSize: 7,
    keyboardShouldPersistTaps: 'handled',
  } satisfies Partial<FlatListProps<unknown>>;
}
