import { memo, useDeferredValue, useMemo, useState } from 'react';

import { managedVenues, type ListedVenue } from '@/api/venues/managed';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { SearchField } from '@/components/fields/SearchField';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { forSchedulers } from '@/components/scheduling/forSchedulers';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { EventTools } from '../routes';

const FILTERS = {
  active: { label: 'Active', admits: ({ active }: ListedVenue) => active },
  inactive: { label: 'Inactive', admits: ({ active }: ListedVenue) => !active },
  all: { label: 'All', admits: () => true },
};
type Filter = keyof typeof FILTERS;

/** All venues, also those that pickers no longer offer. */
export const VenueManagementScreen = forSchedulers(function Venues({
  navigation,
}: ScreenProps<EventTools, 'VenueManagement'>) {
  const open = (venueId: string | null) => navigation.navigate('VenueEdit', { venueId });
  useAppHeader({
    title: 'Manage Venues',
    back: navigation.goBack,
    action: { icon: 'add', accessibilityLabel: 'New venue', onPress: () => open(null) },
  });
  const { data: venues, ...loaded } = useLoaded(managedVenues());
  const [filter, setFilter] = useState<Filter>('active');
  const [text, setText] = useState('');
  // Typing goes on while a long list is still being drawn.
  const searched = useDeferredValue(text.trim().toLowerCase());
  const found = useMemo(
    () => venues?.filter((venue) => FILTERS[filter].admits(venue) && venue.searchText.includes(searched)),
    [venues, filter, searched],
  );

  return (
    <LoadedList
      {...loaded}
      data={found}
      keyOf={({ id }) => id}
      renderItem={(venue) => <VenueRow venue={venue} onOpen={open} />}
      isCard
      linesAtOnce={12}
      empty={
        <EmptyState
          icon="business-outline"
          title="No venues"
          message={text ? 'Try a different search.' : 'Tap + to add your first venue.'}
        />
      }
    >
      <Column gap="sm">
        <SearchField value={text} onChangeText={setText} placeholder="Search by name, city, or state" />
        <Row wrap gap="sm" role="radiogroup" aria-label="Which venues">
          {(Object.keys(FILTERS) as Filter[]).map((key) => (
            <Chip
              key={key}
              label={[FILTERS[key].label, venues?.filter(FILTERS[key].admits).length].join(' · ')}
              selected={key === filter}
              onPress={() => setFilter(key)}
            />
          ))}
        </Row>
      </Column>
    </LoadedList>
  );
});

interface VenueRowProps {
  venue: ListedVenue;
  onOpen: (venueId: string) => void;
}

const VenueRow = memo(
  function VenueRow({ venue, onOpen }: VenueRowProps) {
    const { id, name, city, stateLabel, active } = venue;
    return (
      <ListRow
        title={name || 'Unnamed venue'}
        subtitle={[city, stateLabel].filter(Boolean).join(', ')}
        badge={active ? undefined : <Badge label="Inactive" />}
        isQuiet={!active}
        onPress={() => onOpen(id)}
      />
    );
  },
  // `onOpen` does the same for all venues, so a new one draws no row again.
  (before, now) => before.venue === now.venue,
);
