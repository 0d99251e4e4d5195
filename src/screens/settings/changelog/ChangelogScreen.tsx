/*
 * Loads the release notes and lists them by version, narrowed by a category and a search term. The
 * notes are loaded once as a whole and filtered on each render, then grouped, so the groups hold
 * only entries that match. The count in the header comes from the same filtered list. This screen
 * also keeps which versions are open, and `VersionGroup` just reports taps back to it.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { ScrollView } from 'react-native';

import { filterEntries, groupByVersion, releaseNotes, type ChangelogGroup } from '@/api/changelog';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { ChoiceSearch } from '@/components/lists/ChoiceList';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { toggled } from '@/lib/toggled';
import { spacing } from '@/theme/tokens';

import { CATEGORY_CHIPS } from './categories';
import { VersionGroup } from './VersionGroup';

/** What has changed in the app, version by version. */
export function ChangelogScreen() {
  useHideSharedHeader();
  const { goBack } = useNavigation();
  const notes = useLoaded(releaseNotes);
  // 'all' must stay the id of a chip in `CATEGORY_CHIPS`, or no chip would be selected at first.
  const [category, setCategory] = useState('all');
  const [searchTerm, setSearchTerm] = useState('');
  // Holds the names of the open versions, not their positions, so a group stays open when a filter
  // moves it up or down the list.
  const [open, setOpen] = useState(['1.0.0']);

  const total = notes.data?.length ?? 0;
  // Stays undefined until the notes are loaded. That keeps "not loaded yet" apart from an empty
  // array, which means that nothing matches.
  const found = notes.data && filterEntries(notes.data, { category, searchTerm });
  // With 40 notes of which 12 match, the badge reads "12/40". If all 40 match it reads "40", and
  // before loading it reads "0".
  const count = !found || found.length === total ? String(total) : `${found.length}/${total}`;
  return (
    <Screen
      scroll={false}
      header={<ScreenHeader title="Changelog" onBack={goBack} actions={<Badge label={count} />} />}
    >
      <ChoiceSearch text={searchTerm} onChangeText={setSearchTerm} placeholder="Search changes..." />
      <CategoryChips chosen={category} onChoose={setCategory} />
      <LoadedList<ChangelogGroup>
        {...notes}
        data={found && groupByVersion(found)}
        keyOf={({ version }) => version}
        renderItem={(group) => (
          <VersionGroup
            group={group}
            isOpen={open.includes(group.version)}
            onToggle={() => setOpen(toggled(open, group.version))}
          />
        )}
        placeholder={<LoadingState label="Loading release notes…" />}
        empty={
          <EmptyState
            icon="document-text-outline"
            title="No Changes Found"
            message="Try adjusting your filters or search term"
          />
        }
      />
    </Screen>
  );
}

/**
 * Keeps no choice of its own: the selected chip follows `chosen`, and a tap only calls `onChoose`
 * with the chip's id. The strip must neither grow nor shrink, since it shares the screen's height
 * with the list below.
 */
function CategoryChips({ chosen, onChoose }: { chosen: string; onChoose: (id: string) => void }) {
  return (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      style={{ flexGrow: 0, flexShrink: 0 }}
      contentContainerStyle={{ paddingHorizontal: spacing.md, paddingVertical: spacing.xs }}
    >
      <Row gap="sm" role="radiogroup" aria-label="Category">
        {CATEGORY_CHIPS.map(({ id, label }) => (
          <Chip key={id} label={label} selected={id === chosen} onPress={() => onChoose(id)} />
        ))}
      </Row>
    </ScrollView>
  );
}
