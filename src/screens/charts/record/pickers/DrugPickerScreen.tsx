import { useState } from 'react';
import { SectionList } from 'react-native';

import { recreationalDrugs, type RecreationalDrug } from '@/api/charts/recreationalDrugs';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';
import type { ChartRoutes } from '@/screens/charts/routes';

import { drugSections, matchingStreetName } from './drugSearch';
import { pickedDrugs } from './pickerResults';
import { PickerSearch } from './PickerSearch';

/** Chooses any number of recreational drugs by their names or by what the street calls them. */
export function DrugPickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'DrugPicker'>) {
  const { currentSelections } = route.params;
  const [selected, setSelected] = useState<ReadonlySet<string>>(() => new Set(currentSelections));
  const [search, setSearch] = useState('');
  const before = new Set(currentSelections);
  const hasChanges = selected.size !== before.size || [...before].some((name) => !selected.has(name));
  const leave = useLeaveGuard(hasChanges);

  function toggle(name: string) {
    const next = new Set(selected);
    if (!next.delete(name)) next.add(name);
    setSelected(next);
  }

  function finish() {
    pickedDrugs.set([...selected]);
    leave(navigation.goBack);
  }

  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader
          title="Drugs on Board"
          centered
          onBack={navigation.goBack}
          rightLabel="Done"
          onRightPress={finish}
        />
      }
    >
      <PickerSearch text={search} onChangeText={setSearch} placeholder="Search by name or street name..." />
      {selected.size > 0 && (
        <Text size="label" weight="semiBold" color="textSecondary" aria-live="polite" style={COUNT}>
          {`${selected.size} selected`}
        </Text>
      )}
      <Drugs search={search} selected={selected} onToggle={toggle} />
    </Screen>
  );
}

const COUNT = { paddingHorizontal: spacing.md, paddingVertical: spacing.xs };

interface DrugsProps {
  search: string;
  selected: ReadonlySet<string>;
  onToggle: (name: string) => void;
}

function Drugs({ search, selected, onToggle }: DrugsProps) {
  const { data, failed, isRefreshing, refresh } = useLoaded(recreationalDrugs);
  const { bottom } = useScreenInsets();
  if (failed) return <ErrorState onRetry={refresh} retrying={isRefreshing} />;
  if (!data) return <LoadingState />;
  return (
    <SectionList
      sections={drugSections(data, search)}
      keyExtractor={({ id }) => id}
      extraData={selected}
      stickySectionHeadersEnabled
      keyboardShouldPersistTaps="handled"
      renderSectionHeader={({ section }) => <SectionTitle text={section.title} />}
      renderItem={({ item }) => (
        <DrugCard drug={item} search={search} isChosen={selected.has(item.name)} onToggle={onToggle} />
      )}
      ListEmptyComponent={<EmptyState icon="search" title="No drugs match your search" />}
      contentContainerStyle={{ flexGrow: 1, paddingBottom: bottom + spacing.md }}
    />
  );
}

const SectionTitle = ({ text }: { text: string }) => (
  <Column background="background" padX="md" style={{ paddingTop: 12, paddingBottom: 6 }}>
    <Text size="caption" weight="semiBold" color="textSecondary" capitals heading={2}>
      {text}
    </Text>
  </Column>
);

interface DrugCardProps {
  drug: RecreationalDrug;
  search: string;
  isChosen: boolean;
  onToggle: (name: string) => void;
}

function DrugCard({ drug, search, isChosen, onToggle }: DrugCardProps) {
  const streetName = matchingStreetName(drug, search);
  return (
    <Column padX="md" style={{ paddingBottom: spacing.sm }}>
      <ChoiceCard
        title={drug.name}
        hint={
          streetName && (
            <Text size="note" color="textSecondary" style={{ fontStyle: 'italic' }}>
              {`aka "${streetName}"`}
            </Text>
          )
        }
        isOneOfMany
        isChosen={isChosen}
        onPress={() => onToggle(drug.name)}
      />
    </Column>
  );
}
