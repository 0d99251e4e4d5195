import type { ReactElement } from 'react';
import { ActivityIndicator, FlatList, RefreshControl, View } from 'react-native';

import { useScreenInsets } from '../../contexts/shell/useScreenInsets';
import { spacing } from '../../theme/tokens';
import { CONTENT_WIDTH } from '../screen/Screen';
import { ErrorState } from '../states/ErrorState';
import { LoadingState } from '../states/LoadingState';
import { OldDataLine } from '../states/OldDataLine';
import { useColor } from '../basics/useColor';

/** On each side of a card, so that two have the whole gap between them. */
const HALF_GAP = spacing.md / 2;

interface LoadedListProps<Item> {
  /** Undefined until it is known. This and the next four are what `useLoaded` gives. */
  data: readonly Item[] | undefined;
  failed: boolean;
  isRefreshing: boolean;
  refresh: () => void;
  /** When what shows was loaded, if it may be outdated. */
  oldSince?: Date | null;
  /** What `usePages` gives besides. */
  loadMore?: () => void;
  isLoadingMore?: boolean;
  keyOf: (item: Item) => string;
  renderItem: (item: Item) => ReactElement;
  /** Usually an EmptyState. */
  empty: ReactElement;
  /** Until the data is known. */
  placeholder?: ReactElement;
  /** Side by side. */
  columns?: number;
  maxWidth?: number;
  /** Above the items, and scrolls with them. */
  children?: ReactElement;
}

/** Fills a screen or a tab with cards, of which only those in sight are drawn. */
export function LoadedList<Item>({
  data,
  failed,
  isRefreshing,
  refresh,
  oldSince,
  loadMore,
  isLoadingMore,
  keyOf,
  renderItem,
  empty,
  placeholder = <LoadingState />,
  columns = 1,
  maxWidth = CONTENT_WIDTH,
  children,
}: LoadedListProps<Item>) {
  const insets = useScreenInsets();
  const spinner = useColor('textSecondary');
  const cell = { width: `${100 / columns}%`, padding: HALF_GAP } as const;
  const nothing = data ? empty : <View style={{ padding: HALF_GAP }}>{placeholder}</View>;

  return (
    <FlatList
      // The number of columns can't change in a list that is there.
      key={columns}
      numColumns={columns}
      data={data}
      keyExtractor={keyOf}
      renderItem={({ item }) => <View style={cell}>{renderItem(item)}</View>}
      ListHeaderComponent={
        <>
          <OldDataLine since={oldSince} />
          {children && <View style={{ padding: HALF_GAP }}>{children}</View>}
        </>
      }
      ListFooterComponent={isLoadingMore ? <ActivityIndicator color={spinner} /> : null}
      onEndReached={loadMore}
      onEndReachedThreshold={1}
      ListEmptyComponent={failed ? <ErrorState onRetry={refresh} retrying={isRefreshing} /> : nothing}
      refreshControl={
        <RefreshControl
          refreshing={isRefreshing}
          onRefresh={refresh}
          tintColor={spinner}
          progressViewOffset={insets.top}
        />
      }
      style={{ paddingLeft: insets.left, paddingRight: insets.right }}
      contentContainerStyle={{
        width: '100%',
        maxWidth,
        alignSelf: 'center',
        flexGrow: 1,
        padding: HALF_GAP,
        paddingTop: insets.top + HALF_GAP,
        paddingBottom: insets.bottom + HALF_GAP,
      }}
    />
  );
}
