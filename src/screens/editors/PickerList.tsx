import { memo } from 'react';
import { FlatList } from 'react-native';

import type { SearchPickerItem } from '@/components/editors/searchResult';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { spacing } from '@/theme/tokens';

import { AddVenueRow, GroupRow, ItemRow } from './PickerRows';
import type { EditorRoutes } from './routes';
import type { PickerRow } from './usePickerRows';

interface PickerListProps {
  search: EditorRoutes['SearchPicker'];
  rows: PickerRow[];
  /** Only where several can be chosen. */
  chosenIds?: string[];
  isRestricted: boolean;
  emptyText: string | null;
  /** Given if loading has failed: another try is offered in place of the text. */
  onRetry?: () => void;
  onAddVenue?: () => void;
  onChoose: (item: SearchPickerItem) => void;
}

/** Stands apart from the search field, so that typing doesn't draw it anew. */
export const PickerList = memo(function PickerList({
  search,
  rows,
  chosenIds,
  isRestricted,
  emptyText,
  onRetry,
  onAddVenue,
  onChoose,
}: PickerListProps) {
  return (
    <FlatList
      data={rows}
      extraData={chosenIds}
      keyExtractor={keyOf}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      contentContainerStyle={{ flexGrow: 1, paddingHorizontal: spacing.md, paddingBottom: spacing.xl }}
      ListHeaderComponent={onAddVenue ? <AddVenueRow onPress={onAddVenue} /> : null}
      ListEmptyComponent={
        onRetry ? (
          <ErrorState title="Can't reach the server" onRetry={onRetry} />
        ) : emptyText ? (
          <EmptyState icon="search-outline" title={emptyText} />
        ) : null
      }
      renderItem={({ item: row, index }) =>
        'group' in row ? (
          <GroupRow {...row} />
        ) : (
          <ItemRow
            item={row}
            searchType={search.searchType}
            isChosen={chosenIds?.includes(row.id)}
            isOffList={isRestricted && !row.isAuthorized}
            isFirst={!isItem(rows[index - 1])}
            isLast={!isItem(rows[index + 1])}
            onPress={onChoose}
          />
        )
      }
    />
  );
});

function isItem(row: PickerRow | undefined): boolean {
  return row !== undefined && !('group' in row);
}

function keyOf(row: PickerRow): string {
  return 'group' in row ? row.group : row.id;
}
