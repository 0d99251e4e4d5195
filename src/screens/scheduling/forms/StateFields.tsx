/*
 * Lets a scheduler limit which states' staff see a shift, either through a row that opens a search
 * or through chips that can be removed one by one. Both components open the same multi-select
 * search, which starts with the form's current states selected and hands back a list that replaces
 * them. Neither keeps state of its own: they read the form's values and write a new array through
 * its change function.
 */
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { Touchable } from '@/components/basics/Touchable';
import { manySearchPicker } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { countOf } from '@/lib/text/countOf';

import { FormSection } from './FormSection';
import type { ShiftFieldsProps } from './ShiftFields';

// The fields for the states whose providers see the shift.

function useStateSearch({ values, change }: ShiftFieldsProps, placeholder?: string): () => void {
  const pick = usePicker(manySearchPicker, 'stateSelection', (states) => change({ states }));
  // The opener is made anew at each render, so the search starts from the states of the latest
  // render, including chips just removed.
  return () =>
    pick({
      title: 'State Visibility',
      searchType: 'state',
      multiSelect: true,
      selectedIds: values.states,
      placeholder,
    });
}

export function StateRow(form: ShiftFieldsProps) {
  const search = useStateSearch(form, 'Search by name or abbreviation...');
  const { states } = form.values;
  // An empty list means no limit, so the hint then speaks of all states rather than of none.
  const isLimited = states.length > 0;
  return (
    <FormSection
      title="STATE VISIBILITY"
      hint={
        isLimited
          ? `Visible to staff in ${countOf(states.length, 'state')}`
          : 'Optional — leave blank to show to all states'
      }
    >
      <EditableRow
        label="Manage States"
        icon="map-outline"
        value={isLimited ? `${countOf(states.length, 'state')} selected` : null}
        placeholder="Tap to select states..."
        onPress={search}
      />
    </FormSection>
  );
}

export function StateChips(form: ShiftFieldsProps) {
  const search = useStateSearch(form);
  const { states } = form.values;
  // Builds a new array and leaves the form's own untouched. From NY and NJ, a tap on NY leaves NJ;
  // a tap on NJ then leaves an empty list, which opens the shift to all states.
  const remove = (state: string) => form.change({ states: states.filter((other) => other !== state) });
  return (
    <FormSection
      title="STATE VISIBILITY"
      hint={
        states.length > 0 ? `Visible to staff in ${countOf(states.length, 'state')}` : 'Visible to all states'
      }
      action={<TextButton label="Add State" onPress={search} />}
    >
      <Row wrap gap="sm">
        {states.map((state) => (
          <Touchable key={state} accessibilityLabel={`Remove ${state}`} onPress={() => remove(state)}>
            <Row gap="xs" padX={12} background="card" border style={{ minHeight: 38, borderRadius: 99 }}>
              <Text size="label" weight="medium">
                {state}
              </Text>
              <Icon name="close-circle" size={18} color="iconSecondary" />
            </Row>
          </Touchable>
        ))}
      </Row>
    </FormSection>
  );
}
