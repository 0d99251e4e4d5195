/*
 * Lets the user tick drugs in a searchable list and hands their names to the screen that asked.
 * The ticks start from the route's `currentSelections` and live in a set of names until "Done"
 * writes them to `pickedDrugs` and goes back. The search only narrows what is listed, so drugs
 * that were ticked earlier stay ticked while they are out of sight.
 */
import { useState } from 'react';

import { recreationalDrugs, type RecreationalDrug } from '@/api/charts/recreationalDrugs';
import { Text } from '@/components/basics/Text';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { toggledIn } from '@/lib/toggled';
import type { ChartRoutes } from '@/screens/charts/routes';

import { foundDrugs, headingOfDrug, matchingStreetName } from './drugSearch';
import { pickedDrugs } from './pickerResults';

/** Chooses any number of recreational drugs by their names or by what the street calls them. */
export function DrugPickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'DrugPicker'>) {
  const { currentSelections } = route.params;
  // Keyed by drug name and not by id, because names are what comes in and what goes out.
  const [selected, setSelected] = useState<ReadonlySet<string>>(() => new Set(currentSelections));
  const [search, setSearch] = useState('');
  const { data, ...drugs } = useLoaded(recreationalDrugs);
  const before = new Set(currentSelections);
  // With equal sizes, one name missing from the new set is enough to prove a change. From {A, B}
  // to {A, C} both sizes are 2, but B is gone, so there are changes; ticking C and unticking it
  // again leaves none.
  const hasChanges = selected.size !== before.size || [...before].some((name) => !selected.has(name));
  const leave = useLeaveGuard(hasChanges);

  const toggle = (name: string) => setSelected(toggledIn(selected, name));

  function finish() {
    // The result has to be in its slot before this screen goes.
    pickedDrugs.set([...selected]);
    leave(navigation.goBack);
  }

  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader
          title="Drugs on Board"
          onBack={navigation.goBack}
          rightLabel="Done"
          onRightPress={finish}
        />
      }
    >
      <ChoiceList
        {...drugs}
        search={{ text: search, onChangeText: setSearch, placeholder: 'Search by name or street name...' }}
        data={data && foundDrugs(data, search)}
        keyOf={({ id }) => id}
        headingOf={headingOfDrug}
        choiceOf={(drug) => ({ title: drug.name, hint: streetNameOf(drug, search) })}
        isOneOfMany
        isChosen={({ name }) => selected.has(name)}
        onChoose={({ name }) => toggle(name)}
        empty={<EmptyState icon="search" title="No drugs match your search" />}
      >
        {selected.size > 0 ? (
          <Text size="label" weight="semiBold" color="textSecondary" aria-live="polite">
            {`${selected.size} selected`}
          </Text>
        ) : undefined}
      </ChoiceList>
    </Screen>
  );
}

function streetNameOf(drug: RecreationalDrug, search: string) {
  // Null without a search, and when the match is just the drug's own name in other letter case. A
  // search for "mol" that finds the street name "Molly" gives the hint: aka "Molly".
  const name = matchingStreetName(drug, search);
  return (
    name && (
      <Text size="note" color="textSecondary" style={{ fontStyle: 'italic' }}>
        {`aka "${name}"`}
      </Text>
    )
  );
}
