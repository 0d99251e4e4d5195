import { useEffect, useState } from 'react';

import { getAllStates, initializeStatesCache, isStatesCacheReady } from '../../api/usStates';
import type { SearchPickerItem } from '../../components/searchResult';
import { useRestrictedVenue } from './restrictedVenue';
import type { EditorRoutes } from './routes';
import { searches } from './searches';
import { useSearch } from './useSearch';

export interface PickerGroup {
  group: 'authorized' | 'others';
  count: number;
}

export type PickerRow = SearchPickerItem | PickerGroup;

/** What the picker lists for a text. */
export function usePickerRows(search: EditorRoutes['SearchPicker'], text: string) {
  const { searchType } = search;
  const isStates = searchType === 'state';
  const states = useStates(isStates);
  const venue = useRestrictedVenue(searchType === 'staff' ? search.venueBubbleId : undefined);
  const { rows, isSearching } = useSearch(isStates ? '' : text, async (typed) =>
    searchType === 'state' ? [] : searches[searchType](typed, search),
  );

  if (isStates)
    return {
      rows: (states ?? []).filter(({ id, name }) => [id, name].some(has(text))),
      isSearching: !states,
      venue: null,
    };
  // Nobody can be picked before it is known whether the venue takes them.
  if (venue === undefined) return { rows: [], isSearching: true, venue: null };
  if (!venue) return { rows, isSearching, venue };
  return {
    rows: grouped(
      venue.staff.filter(({ name }) => has(text)(name)),
      rows,
    ),
    isSearching,
    venue,
  };
}

/** Whether a name or an abbreviation has the text in it. */
const has = (text: string) => (name: string) => name.toLowerCase().includes(text.toLowerCase());

function grouped(authorized: SearchPickerItem[], found: SearchPickerItem[]): PickerRow[] {
  const others = found.filter((person) => !authorized.some(({ id }) => id === person.id));
  const titled = (group: PickerGroup['group'], people: SearchPickerItem[]) =>
    people.length > 0 ? [{ group, count: people.length }, ...people] : [];
  return [...titled('authorized', authorized), ...titled('others', others)];
}

/** Undefined until they are loaded. */
function useStates(isWanted: boolean): SearchPickerItem[] | undefined {
  const [states, setStates] = useState(() => (isWanted && isStatesCacheReady() ? listStates() : undefined));
  const isMissing = isWanted && !states;
  useEffect(() => {
    if (!isMissing) return;
    initializeStatesCache()
      .catch(() => {})
      .then(() => setStates(isStatesCacheReady() ? listStates() : []));
  }, [isMissing]);
  return states;
}

const listStates = () =>
  getAllStates().map(({ name, abbreviation }) => ({ id: abbreviation, name, subtitle: abbreviation }));
