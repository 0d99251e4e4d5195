import { useCallback, useEffect, useState } from 'react';

import { getStateById, isStatesCacheReady } from '@/api/usStates';
import { searchVenues } from '@/api/venues/directory';
import { Column } from '@/components/basics/Box';
import { manySearchPicker, searchPicker } from '@/components/editors/pickers';
import { answer } from '@/components/editors/usePicker';
import { createdVenue, type SearchPickerItem } from '@/components/editors/searchResult';
import { usePendingResult } from '@/components/editors/useEditedField';
import { SearchField } from '@/components/fields/SearchField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { MIN_SEARCH_LENGTH } from '@/components/fields/useSearch';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { toggled } from '@/lib/toggled';

import { PickerList } from './PickerList';
import { offerToAuthorize } from './restrictedVenue';
import type { EditorRoutes } from './routes';
import { usePickerRows } from './usePickerRows';

export function SearchPickerScreen({ route, navigation }: ScreenProps<EditorRoutes, 'SearchPicker'>) {
  const { title, searchType, fieldKey, placeholder, initialQuery = '', multiSelect = false } = route.params;
  const [query, setQuery] = useState(initialQuery);
  const text = query.trim();
  const { rows, isSearching, venue, retry } = usePickerRows(route.params, text);
  const selection = useSelection(route.params);
  const field = useFocusOnOpen();
  const mayAddVenues = useAuth().userProfile?.scheduling;

  useEffect(() => {
    // Loads the directory of venues ahead, so that the first search doesn't wait for it.
    if (searchType === 'venue') searchVenues('').catch(() => {});
  }, [searchType]);

  const finish = useCallback(
    (value: SearchPickerItem | string[]) => {
      if (!navigation.isFocused()) return;
      if (Array.isArray(value)) answer(navigation, manySearchPicker, fieldKey, value);
      else answer(navigation, searchPicker, fieldKey, value);
    },
    [navigation, fieldKey],
  );
  usePendingResult(createdVenue, (created) => {
    if (created.fieldKey === fieldKey) finish(created.item);
  });

  const addVenue = useCallback(
    () => navigation.navigate('VenueEdit', { venueId: null, returnFieldKey: fieldKey }),
    [navigation, fieldKey],
  );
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
      <PickerList
        search={route.params}
        rows={rows}
        chosenIds={multiSelect ? selection.ids : undefined}
        isRestricted={venue !== null}
        emptyText={isSearching || rows.length > 0 ? null : emptyText(searchType, text, venue !== null)}
        onRetry={retry}
        onAddVenue={searchType === 'venue' && mayAddVenues ? addVenue : undefined}
        onChoose={choose}
      />
    </Screen>
  );
}

/** The chosen ids in the order of choosing; they need not be among the rows. */
function useSelection({ searchType, selectedIds = [] }: EditorRoutes['SearchPicker']) {
  const [selected, setSelected] = useState(selectedIds);
  const toggle = useCallback(
    (id: string) =>
      setSelected((before) => toggled(searchType === 'state' ? abbreviated(before) : before, id)),
    [searchType],
  );
  return { ids: searchType === 'state' ? abbreviated(selected) : selected, toggle };
}

/** Forms may still hold the legacy ids of states. */
function abbreviated(ids: string[]): string[] {
  return isStatesCacheReady() ? [...new Set(ids.map((id) => getStateById(id)?.abbreviation ?? id))] : ids;
}

function emptyText(searchType: string, text: string, isRestricted: boolean): string {
  if (searchType === 'state' || text.length >= MIN_SEARCH_LENGTH) return 'No results found';
  return isRestricted ? 'No authorized staff yet. Search to add.' : 'Type at least 2 characters to search';
}
