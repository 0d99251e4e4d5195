import { useState } from 'react';

import type { CardTab } from '@/api/charts/rules/cardFilters';
import { eventFacilities } from '@/api/facilities';
import { Column, Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { IconButton } from '@/components/basics/IconButton';
import { SearchField } from '@/components/fields/SearchField';
import { TabSelector } from '@/components/screen/TabSelector';
import { useLoaded } from '@/contexts/data/useLoaded';

import { EventCounters } from './EventCounters';
import { TentChooser } from './TentChooser';

const TABS: { key: CardTab; label: string }[] = [
  { key: 'my', label: 'My Patients' },
  { key: 'active', label: 'Active' },
  { key: 'completed', label: 'Completed' },
  { key: 'all', label: 'All' },
];

interface ListControlsProps {
  event: { eventId: string; eventName?: string };
  tab: CardTab;
  onTab: (tab: CardTab) => void;
  search: string;
  onSearch: (text: string) => void;
  tent: string | null;
  onTent: (tent: string | null) => void;
}

/** The event's patient counts, and the filters of the patient list. */
export function ListControls({ event, tab, onTab, search, onSearch, tent, onTent }: ListControlsProps) {
  const tents = useLoaded(eventFacilities(event.eventId)).data ?? [];
  const [isChoosing, setChoosing] = useState(false);
  const tentName = tents.find(({ id }) => id === tent)?.facilityName ?? 'Filtered';
  return (
    <Column gap="sm">
      <EventCounters {...event} />
      <Row gap="sm">
        {tents.length > 1 && (
          <IconButton
            icon="business-outline"
            label="Filter by Tent"
            color={tent ? 'primaryContrast' : 'iconPrimary'}
            background={tent ? 'primary' : 'surface'}
            onPress={() => setChoosing(true)}
          />
        )}
        <Column fill>
          <SearchField value={search} onChangeText={onSearch} placeholder="Search by name or complaint..." />
        </Column>
      </Row>
      {tent && (
        <Row>
          <Chip
            selected
            role="button"
            icon="close"
            label={tentName}
            accessibilityLabel={`${tentName}: show all tents`}
            onPress={() => onTent(null)}
          />
        </Row>
      )}
      <TabSelector tabs={TABS} activeTab={tab} onTabPress={(key) => onTab(key as CardTab)} />
      {isChoosing && (
        <TentChooser tents={tents} chosen={tent} onChoose={onTent} onClose={() => setChoosing(false)} />
      )}
    </Column>
  );
}
