import { useRef, useState } from 'react';
import { type TextInput } from 'react-native';

import { fastTrackInterventions } from '@/api/charts/interventions';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { SearchField } from '@/components/fields/SearchField';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useAfterTyping } from '@/lib/state/useAfterTyping';
import { toggled } from '@/lib/toggled';
import type { ChartRoutes } from '@/screens/charts/routes';

import { pickedInterventions } from './interventionResult';

/** Chooses any number of first-aid measures. What isn't listed is typed into the search. */
export function InterventionPickerScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'InterventionPicker'>) {
  const { currentSelections } = route.params;
  const { data, ...measures } = useLoaded(fastTrackInterventions);
  const [selected, setSelected] = useState(currentSelections);
  const [added, setAdded] = useState<string[]>([]);
  const [search, setSearch] = useState('');
  const field = useRef<TextInput>(null);
  const hasChanges = [...selected].sort().join('\n') !== [...currentSelections].sort().join('\n');
  const leave = useLeaveGuard(hasChanges);

  const listed = data?.map(({ label }) => label) ?? [];
  const custom = [...added, ...currentSelections.filter((label) => !listed.includes(label))];
  const wanted = search.trim() ? search.toLowerCase() : '';
  const offered = [...custom, ...listed].filter((label) => label.toLowerCase().includes(wanted));

  const toggle = (label: string) => setSelected((held) => toggled(held, label));

  function add() {
    const typed = inTitleCase(search);
    if (!typed) return;
    const known = [...custom, ...listed].find((label) => label.toLowerCase() === typed.toLowerCase());
    const label = known ?? typed;
    if (!known) setAdded((labels) => [label, ...labels]);
    setSelected((held) => (held.includes(label) ? held : [...held, label]));
    setSearch('');
    field.current?.blur();
  }

  const finish = useAfterTyping(() => {
    // What matches nothing is no search, but a measure that isn't listed.
    if (wanted && offered.length === 0) return add();
    pickedInterventions.set(selected);
    leave(navigation.goBack);
  });

  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader
          title="Interventions"
          onBack={navigation.goBack}
          rightLabel="Done"
          onRightPress={finish}
        />
      }
    >
      <Row gap="sm" padX="md" style={{ paddingTop: 12 }}>
        <Column fill>
          <SearchField
            ref={field}
            placeholder="Add custom intervention..."
            autoCapitalize="words"
            inputMode="text"
            returnKeyType="done"
            value={search}
            onChangeText={setSearch}
            onSubmitEditing={add}
          />
        </Column>
        {search !== '' && (
          <IconButton
            icon="add"
            label={`Add ${inTitleCase(search)}`}
            color="primaryContrast"
            background="primary"
            onPress={add}
          />
        )}
      </Row>
      <ChoiceList
        {...measures}
        // What was added by hand can be chosen also while the list can't be read.
        data={data || measures.failed ? offered : undefined}
        failed={false}
        keyOf={(label) => label}
        choiceOf={(label) => ({
          title: label,
          icon: listed.includes(label) ? undefined : 'add-circle-outline',
        })}
        isOneOfMany
        isChosen={(label) => selected.includes(label)}
        onChoose={toggle}
        empty={<EmptyState icon="search" title="No interventions match your search" />}
      >
        {selected.length > 0 ? (
          <Text size="label" weight="semiBold" color="textSecondary" aria-live="polite">
            {`${selected.length} selected`}
          </Text>
        ) : undefined}
      </ChoiceList>
    </Screen>
  );
}

/** " ice PACK " is "Ice Pack". */
function inTitleCase(text: string): string {
  return text
    .trim()
    .split(/\s+/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join(' ');
}
