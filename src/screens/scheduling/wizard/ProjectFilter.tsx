/*
 * Offers the choice of how projects are sorted and which state they are from: a button that shows
 * whether a filter is set, and a dialog to change it. The filter itself belongs to the caller.
 * Each tap on an option reports a complete new filter at once, so the dialog has nothing to save
 * when it closes.
 */
import { ScrollView } from 'react-native';

import { sortStatesPopularFirst, usStates } from '@/api/usStates';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Chip } from '@/components/basics/Chip';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { OptionRow } from '@/components/lists/OptionRow';
import { Dialog } from '@/components/overlays/Dialog';
import { useLoaded } from '@/contexts/data/useLoaded';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

export interface ProjectFilter {
  /** The state's abbreviation, or empty for all states. */
  state: string;
  /**
   * Has no empty value, so one of the two options is selected in the dialog at any time.
   */
  order: 'date' | 'project_number';
}

/**
 * `as const` keeps the literal types. Without it, `order` would be any string and would not fit
 * into a ProjectFilter.
 */
const ORDERS = [
  { order: 'date', label: 'By Date' },
  { order: 'project_number', label: 'By Project #' },
] as const;

interface FilterButtonProps {
  /** Whether a filter is set. */
  isActive: boolean;
  onPress: () => void;
}

/**
 * What counts as a set filter, such as whether a changed order does, is up to the caller, as the
 * button doesn't see the filter.
 */
export function FilterButton({ isActive, onPress }: FilterButtonProps) {
  // Colours the icon and the text. The border and the tinted background follow `isActive` in the
  // same way.
  const color = isActive ? colors.hvRed : 'textSecondary';
  return (
    <Touchable onPress={onPress}>
      <Row
        gap="sm"
        padX="md"
        background={isActive ? tint(colors.hvRed, '20') : 'surface'}
        border={isActive ? colors.hvRed : true}
        style={{ minHeight: 44, borderRadius: 99 }}
      >
        <Icon name="options-outline" size={18} color={color} />
        <Text size="label" weight="semiBold" color={color}>
          Filter & Sort
        </Text>
      </Row>
    </Touchable>
  );
}

interface FilterDialogProps {
  filter: ProjectFilter;
  /**
   * Called with the other field unchanged: from the state "NJ" and the order 'date', a tap on "By
   * Project #" gives "NJ" and 'project_number'.
   */
  onChange: (filter: ProjectFilter) => void;
  /**
   * Shared by the dialog, its close icon and "Done". None of them takes back a choice, since it
   * has already been reported.
   */
  onClose: () => void;
}

export function FilterDialog({ filter, onChange, onClose }: FilterDialogProps) {
  // Until the states are loaded, the list is empty and "All" is the only chip. The order can be
  // changed all the same. If a state is already set by then, no chip is selected until its own
  // appears.
  const states = sortStatesPopularFirst(useLoaded(usStates()).data ?? []);
  // The entry put before the states stands for no filter and is labelled "All", so choosing it
  // clears the state but keeps the order.
  return (
    <Dialog
      title="Filter & Sort"
      onClose={onClose}
      right={<IconButton icon="close" label="Close" onPress={onClose} />}
    >
      <Section title="Sort by">
        <Column role="radiogroup" aria-label="Sort by">
          {ORDERS.map(({ order, label }) => (
            <OptionRow
              key={order}
              label={label}
              selected={filter.order === order}
              onPress={() => onChange({ ...filter, order })}
            />
          ))}
        </Column>
      </Section>
      <Section title="State">
        <ScrollView horizontal role="radiogroup" aria-label="State">
          <Row gap="sm">
            {['', ...states.map(({ abbreviation }) => abbreviation)].map((state) => (
              <Chip
                key={state}
                label={state || 'All'}
                selected={filter.state === state}
                onPress={() => onChange({ ...filter, state })}
              />
            ))}
          </Row>
        </ScrollView>
      </Section>
      <Button label="Done" onPress={onClose} />
    </Dialog>
  );
}
