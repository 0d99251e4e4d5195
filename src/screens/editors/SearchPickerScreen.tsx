import { useCallback, useEffect, useRef, useState } from 'react';
import { FlatList, type TextInput } from 'react-native';

import { getStateById, isStatesCacheReady } from '../../api/usStates';
import { searchVenues } from '../../api/venues';
import { Column } from '../../components/Box';
import { handBack } from '../../components/editorHandBack';
import { EmptyState } from '../../components/EmptyState';
import { Screen } from '../../components/Screen';
import { ScreenHeader } from '../../components/ScreenHeader';
import { SearchField } from '../../components/SearchField';
import { createdVenue, searchResult, type SearchPickerItem } from '../../components/searchResult';
import { usePendingResult } from '../../components/useEditedField';
import type { ScreenProps } from '../../lib/routes';
import { spacing } from '../../theme/tokens';
import { AddVenueRow, GroupRow, ItemRow, RowDivider } from './PickerRows';
import { offerToAuthorize } from './restrictedVenue';
import type { EditorRoutes } from './routes';
import { usePickerRows, type PickerRow } from './usePickerRows';
import { SHORTEST_SEARCH } from './useSearch';

/** Time for the screen to slide in before the keyboard follows. */
const FOCUS_DELAY_MS = 100;

export function SearchPickerScreen({ route, navigation }: ScreenProps<EditorRoutes, 'SearchPicker'>) {
  const { title, searchType, fieldKey, placeholder, initialQuery = '', multiSelect = false } = route.params;
  const [query, setQuery] = useState(initialQuery);
  const text = query.trim();
  const { rows, isSearching, venue } = usePickerRows(route.params, text);
  const selection = useSelection(route.params);
  const field = useRef<TextInput>(null);

  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), FOCUS_DELAY_MS);
    // The first search shall find the directory there.
    if (searchType === 'venue') searchVenues('').catch(() => {});
    return () => clearTimeout(timer);
  }, [searchType]);

  const finish = useCallback(
    (value: SearchPickerItem | string[]) => {
      if (navigation.isFocused())
        handBack(navigation, searchResult, { fieldKey, value: JSON.stringify(value) });
    },
    [navigation, fieldKey],
  );
  usePendingResult(createdVenue, (created) => {
    if (created.fieldKey === fieldKey) finish(created.item);
  });

  const { toggle } = selection;
  const choose = useCallback(
    (item: SearchPickerItem) => {
      if (multiSelect) toggle(item.id);
      else if (venue && !item.isAuthorized) offerToAuthorize(venue, item, finish);
      else finish(item);
    },
    [multiSelect, toggle, venue, finish],
  );

  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader
          title={title}
          onBack={() => navigation.goBack()}
          rightLabel={`Done (${selection.ids.length})`}
          onRightPress={multiSelect ? () => finish(selection.ids) : undefined}
        />
      }
    >
      <Column pad="md">
        <SearchField
          ref={field}
          value={query}
          onChangeText={setQuery}
          placeholder={placeholder ?? `Search ${searchType}...`}
          busy={isSearching}
        />
      </Column>
      <FlatList
        data={rows}
        keyExtractor={keyOf}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        contentContainerStyle={{ flexGrow: 1, paddingHorizontal: spacing.md, paddingBottom: spacing.xl }}
        ItemSeparatorComponent={RowDivider}
        ListHeaderComponent={
          searchType === 'venue' ? (
            <AddVenueRow
              onPress={() => navigation.navigate('VenueEdit', { venueId: null, returnFieldKey: fieldKey })}
            />
          ) : null
        }
        ListEmptyComponent={
          isSearching ? null : (
            <NothingFound text={text} search={route.params} isRestricted={venue !== null} />
          )
        }
        renderItem={({ item: row }) =>
          'group' in row ? (
            <GroupRow {...row} />
          ) : (
            <ItemRow
              item={row}
              searchType={searchType}
              isChosen={multiSelect ? selection.ids.includes(row.id) : undefined}
              isOffList={venue !== null && !row.isAuthorized}
              onPress={choose}
            />
          )
        }
      />
    </Screen>
  );
}

function keyOf(row: PickerRow): string {
  return 'group' in row ? row.group : row.id;
}

/** The chosen ids in the order of choosing; they need not be among the rows. */
function useSelection({ searchType, selectedIds = [] }: EditorRoutes['SearchPicker']) {
  const [selected, setSelected] = useState(selectedIds);
  const toggle = useCallback(
    (id: string) =>
      setSelected((before) => {
        const ids = searchType === 'state' ? abbreviated(before) : before;
        return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];
      }),
    [searchType],
  );
  return { ids: searchType === 'state' ? abbreviated(selected) : selected, toggle };
}

/** Forms may still hold the legacy ids of states. */
function abbreviated(ids: string[]): string[] {
  return isStatesCacheReady() ? [...new Set(ids.map((id) => getStateById(id)?.abbreviation ?? id))] : ids;
}

function NothingFound({
  text,
  search,
  isRestricted,
}: {
  text: string;
  search: EditorRoutes['SearchPicker'];
  isRestricted: boolean;
}) {
  const isWaiting = text.length < SHORTEST_SEARCH && search.searchType !== 'state';
  if (!isWaiting) return <EmptyState icon="search-outline" title="No results found" />;
  return (
    <EmptyState
      icon="search-outline"
      title={
        isRestricted ? 'No authorized staff yet. Search to add.' : 'Type at least 2 characters to search'
      }
    />
  );
}
