import { useEffect, useMemo, useRef, useState } from 'react';

import type { EventLocation } from '@/api/dispatch/eventLocations';
import {
  getMarkerColor,
  getRecents,
  listPlaces,
  pushRecent,
  whereabouts,
  type CategoryChip,
} from '@/api/events/places';
import { Column, Disc } from '@/components/basics/Box';
import { SearchField } from '@/components/fields/SearchField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useEventLocations } from '@/contexts/dispatch/useEventLocations';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { EventRoutes } from '../routes';
import { CategoryChips } from './CategoryChips';
import { chosenPlace } from './chosenPlace';

/** Finds a place of the site, and shows it on the map. */
export function SiteLocationPickerScreen({
  route,
  navigation,
}: ScreenProps<EventRoutes, 'SiteLocationPicker'>) {
  const { eventId, eventName } = route.params;
  const { locations, loading, failed, refresh, isRefreshing } = useEventLocations(eventId);
  const recents = useRecents(eventId);
  const [text, setText] = useState('');
  const [chip, setChip] = useState<CategoryChip>('all');
  const field = useFocusOnOpen();
  const places = useMemo(
    () => (loading ? undefined : listPlaces(locations, recents, { text, chip })),
    [loading, locations, recents, text, chip],
  );
  const isLeaving = useRef(false);

  async function choose({ id }: EventLocation) {
    if (isLeaving.current) return;
    isLeaving.current = true;
    chosenPlace.set(id);
    await pushRecent(eventId, id);
    navigation.goBack();
  }

  return (
    <Screen
      scroll={false}
      header={<ScreenHeader title="Find a location" subtitle={eventName} onClose={navigation.goBack} />}
    >
      <Column gap="sm" pad="md">
        <SearchField
          ref={field}
          value={text}
          onChangeText={setText}
          placeholder="Search by name, zone, or description"
        />
        <CategoryChips chip={chip} onChip={setChip} />
      </Column>
      <LoadedList
        data={failed ? undefined : places}
        failed={failed}
        refresh={refresh}
        isRefreshing={isRefreshing}
        keyOf={({ key }) => key}
        headingOf={({ heading }) => heading}
        hasStickyHeadings
        isCard
        renderItem={({ place }) => (
          <ListRow
            left={<Disc size={14} background={getMarkerColor(place)} />}
            title={place.name}
            subtitle={whereabouts(place)}
            onPress={() => void choose(place)}
          />
        )}
        empty={
          <EmptyState
            icon="search-outline"
            title={text.trim() ? 'No locations match your search' : 'No locations in this category'}
          />
        }
      />
    </Screen>
  );
}

function useRecents(eventId: string): string[] {
  const [recents, setRecents] = useState<string[]>([]);
  useEffect(() => {
    let isWanted = true;
    void getRecents(eventId).then((ids) => isWanted && setRecents(ids));
    return () => void (isWanted = false);
  }, [eventId]);
  return recents;
}
