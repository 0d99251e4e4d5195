/*
 * Lets the user narrow a list by text, state and a span of days. The bar keeps only which sheet is
 * open; the filters belong to the caller, who gets a complete new object on each change and must
 * pass it back for the bar to show it. A chip without a value opens its sheet, and a chip with one
 * clears it. The pickers keep their typed text or unfinished range to themselves and report only a
 * final choice.
 */
import { useState } from 'react';

import { sortStatesPopularFirst, usStates, type UsState } from '@/api/usStates';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatDay } from '@/lib/time/days';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { Chip } from '../basics/Chip';
import { DayRow } from '../editors/PickedRows';
import { SearchField } from '../fields/SearchField';
import { ChoiceList } from '../lists/ChoiceList';
import { SheetModal } from '../overlays/SheetModal';
import { ScreenHeader } from '../screen/ScreenHeader';
import { EmptyState } from '../states/EmptyState';

/**
 * stateAbbr and stateName are set and cleared together, and so are the two dates, which this bar
 * writes as ISO strings. An absent field means no limit.
 */
export interface SchedulingSearchFilters {
  query: string;
  stateAbbr?: string;
  stateName?: string;
  dateFrom?: string;
  dateTo?: string;
}

interface SchedulingSearchBarProps {
  filters: SchedulingSearchFilters;
  onFiltersChange: (filters: SchedulingSearchFilters) => void;
  placeholder?: string;
}

/** A search field with filters for a state and a span of days. The caller keeps what was chosen. */
export function SchedulingSearchBar({
  filters,
  onFiltersChange,
  placeholder = 'Search events, shifts, providers...',
}: SchedulingSearchBarProps) {
  // One value for both sheets means that they can't be open at the same time.
  const [sheet, setSheet] = useState<'state' | 'dates' | null>(null);
  const { query, stateAbbr, stateName, dateFrom, dateTo } = filters;
  // Merges into the filters of this render, so fields that belong together must go into one call.
  // Of two calls in a row, the second would start from the same old filters and undo the first.
  const change = (changes: Partial<SchedulingSearchFilters>) => onFiltersChange({ ...filters, ...changes });
  const close = () => setSheet(null);
  // Allows for a span with one open end: with only dateFrom set, the chip reads like "Jan 5 –
  // ...".
  const shown = (date: string | undefined) => (date ? formatDay(date, 'Jan 5') : '...');
  return (
    <Column gap="sm">
      <SearchField
        value={query}
        onChangeText={(text) => change({ query: text })}
        placeholder={placeholder}
        returnKeyType="search"
      />
      <Row wrap gap="sm">
        {stateName ? (
          <Chip
            icon="close"
            role="button"
            selected
            label={stateAbbr ?? stateName}
            accessibilityLabel={`Clear ${stateName}`}
            onPress={() => change({ stateAbbr: undefined, stateName: undefined })}
          />
        ) : (
          <Chip
            icon="chevron-down"
            role="button"
            selected={false}
            label="State"
            onPress={() => setSheet('state')}
          />
        )}
        {dateFrom || dateTo ? (
          <Chip
            icon="close"
            role="button"
            selected
            label={`${shown(dateFrom)} – ${shown(dateTo)}`}
            accessibilityLabel="Clear the dates"
            onPress={() => change({ dateFrom: undefined, dateTo: undefined })}
          />
        ) : (
          <Chip
            icon="chevron-down"
            role="button"
            selected={false}
            label="Date"
            onPress={() => setSheet('dates')}
          />
        )}
      </Row>
      <SheetModal visible={sheet === 'state'} onRequestClose={close} backgroundColor="background">
        <StatePicker
          onClose={close}
          onChoose={({ abbreviation, name }) => {
            // The name is needed as well as the abbreviation: the chip checks stateName to tell
            // whether a state is chosen, and shows the abbreviation as its label.
            change({ stateAbbr: abbreviation, stateName: name });
            close();
          }}
        />
      </SheetModal>
      <SheetModal visible={sheet === 'dates'} onRequestClose={close} backgroundColor="background">
        <DateRangePicker
          onClose={close}
          onApply={(from, to) => {
            // The filters hold strings, so the Dates are converted here. toISOString throws on an
            // invalid Date, so the picker has to hand over valid ones.
            change({ dateFrom: from.toISOString(), dateTo: to.toISOString() });
            close();
          }}
        />
      </SheetModal>
    </Column>
  );
}

function StatePicker({ onClose, onChoose }: { onClose: () => void; onChoose: (state: UsState) => void }) {
  const [text, setText] = useState('');
  // Until the states have loaded, data is undefined and is passed on as such, along with the rest
  // of the loading state, so the list can tell "not there yet" from "nothing found".
  const { data: states, ...loaded } = useLoaded(usStates());
  // Name and abbreviation are searched as one lowercase string: "ca" finds "California CA" but
  // also "North Carolina NC". Empty text matches every state, and filtering after the sort keeps
  // the popular ones first.
  return (
    <Column fill>
      <ScreenHeader title="Select State" onClose={onClose} />
      <ChoiceList
        {...loaded}
        data={
          states &&
          sortStatesPopularFirst(states).filter(({ name, abbreviation }) =>
            `${name} ${abbreviation}`.toLowerCase().includes(text.toLowerCase()),
          )
        }
        keyOf={({ id }) => id}
        choiceOf={({ name, abbreviation }) => ({ title: name, hint: abbreviation })}
        isChosen={() => false}
        onChoose={onChoose}
        search={{ text, onChangeText: setText, placeholder: 'Search states...' }}
        empty={<EmptyState icon="search" title="No states found" />}
      />
    </Column>
  );
}

function DateRangePicker({
  onClose,
  onApply,
}: {
  onClose: () => void;
  /**
   * Called with both ends at once, so a half-changed range never reaches the filters.
   */
  onApply: (from: Date, to: Date) => void;
}) {
  // The initialiser runs once, on mounting, and starts both ends at the present moment. With "as
  // const" the state is typed as a pair and not as an array of any length. Picking one day
  // replaces that end and keeps the other.
  const [[from, to], setRange] = useState(() => [new Date(), new Date()] as const);
  // Choosing a From later than To is allowed for the moment, since the user may be about to move
  // the other end. The button then gets the message as its "missing" text; equal ends count as a
  // valid range.
  return (
    <Column fill>
      <ScreenHeader title="Select Date Range" onClose={onClose} />
      <Column pad="md" gap="md">
        <DayRow
          label="From"
          value={formatDay(from, 'Jan 5, 2026')}
          at={from}
          onPick={(day) => setRange([day, to])}
        />
        <DayRow
          label="To"
          value={formatDay(to, 'Jan 5, 2026')}
          at={to}
          onPick={(day) => setRange([from, day])}
        />
        <Button
          label="Apply Date Range"
          missing={to < from && 'The range ends before it begins.'}
          onPress={() => onApply(from, to)}
        />
      </Column>
    </Column>
  );
}
