import type { ReactElement } from 'react';
import { FlatList, RefreshControl, View } from 'react-native';

import type { Shift } from '../../api/shifts/shift';
import { Column } from '../../components/Box';
import { EmptyState } from '../../components/EmptyState';
import { ErrorState } from '../../components/ErrorState';
import { ShiftCard } from '../../components/ShiftCard';
import { ShiftCardSkeleton } from '../../components/ShiftCardSkeleton';
import { useColor } from '../../components/useColor';
import { useResponsive } from '../../components/useResponsive';
import { useScreenInsets } from '../../contexts/useScreenInsets';
import { spacing } from '../../theme/tokens';

const GAP = spacing.md;

interface ShiftListProps {
  /** Undefined while they are not known. */
  data: Shift[] | undefined;
  failed: boolean;
  isRefreshing: boolean;
  refresh: () => void;
  emptyTitle: string;
  /** Above the shifts. */
  children?: ReactElement;
}

export function ShiftList({ data, failed, isRefreshing, refresh, emptyTitle, children }: ShiftListProps) {
  const insets = useScreenInsets();
  const spinner = useColor('textSecondary');
  const columns = useResponsive().isTablet ? 2 : 1;

  return (
    <FlatList
      data={data}
      keyExtractor={({ shiftId }) => shiftId}
      key={columns}
      numColumns={columns}
      renderItem={({ item }) => (
        <View style={{ width: `${100 / columns}%`, padding: GAP / 2 }}>
          <ShiftCard shift={item} />
        </View>
      )}
      ListHeaderComponent={children && <View style={{ padding: GAP / 2 }}>{children}</View>}
      ListEmptyComponent={
        failed ? (
          <ErrorState onRetry={refresh} retrying={isRefreshing} />
        ) : data ? (
          <EmptyState icon="calendar-outline" title={emptyTitle} />
        ) : (
          <Column style={{ padding: GAP / 2 }}>
            <ShiftCardSkeleton />
            <ShiftCardSkeleton />
          </Column>
        )
      }
      refreshControl={
        <RefreshControl
          refreshing={isRefreshing}
          onRefresh={refresh}
          tintColor={spinner}
          progressViewOffset={insets.top}
        />
      }
      contentContainerStyle={{
        width: '100%',
        maxWidth: 1100,
        alignSelf: 'center',
        flexGrow: 1,
        padding: GAP / 2,
        paddingTop: insets.top + GAP / 2,
        paddingBottom: insets.bottom + GAP / 2,
      }}
    />
  );
}
