import { useState } from 'react';
import { Keyboard, ScrollView } from 'react-native';

import { geocodeSearch, type LocationSuggestion } from '@/api/venues/addressSearch';
import { Column } from '@/components/basics/Box';
import { answer } from '@/components/editors/usePicker';
import { SearchField } from '@/components/fields/SearchField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { MIN_SEARCH_LENGTH, useSearch } from '@/components/fields/useSearch';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import { useHiddenTabBar } from '@/contexts/shell/useHiddenTabBar';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';

import type { EventRoutes } from '../routes';
import { locationPicker } from './pickers';

/** Finds an address or a place as one types. */
export function LocationPickerScreen({ route, navigation }: ScreenProps<EventRoutes, 'LocationPicker'>) {
  const { fieldKey, title = 'Search Location', initialQuery = '' } = route.params;
  useAppHeader({ title, back: navigation.goBack, action: null });
  useHiddenTabBar();
  const [text, setText] = useState(initialQuery);
  const field = useFocusOnOpen();
  const search = useSearch(text.trim(), (query) => geocodeSearch(query, { country: 'us,ca' }));

  function choose(place: LocationSuggestion) {
    Keyboard.dismiss();
    answer(navigation, locationPicker, fieldKey, place);
  }

  return (
    <Screen scroll={false}>
      <Column pad="md">
        <SearchField
          ref={field}
          value={text}
          onChangeText={setText}
          placeholder="Search by address, venue, or city"
          autoCapitalize="words"
          busy={search.isSearching}
        />
      </Column>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: spacing.md, paddingTop: 0 }}
      >
        {search.hasFailed ? (
          <ErrorState title="Search failed" message={search.failure} onRetry={search.searchAgain} />
        ) : text.trim().length < MIN_SEARCH_LENGTH ? (
          <EmptyState icon="location-outline" title="Type at least 2 characters to search" />
        ) : search.isNothingFound ? (
          <EmptyState icon="search-outline" title="No results found" />
        ) : (
          search.rows.length > 0 && (
            <RowGroup>
              {search.rows.map((place) => (
                <ListRow
                  key={place.id}
                  icon="location-outline"
                  title={place.primary}
                  subtitle={place.secondary}
                  onPress={() => choose(place)}
                />
              ))}
            </RowGroup>
          )
        )}
      </ScrollView>
    </Screen>
  );
}
