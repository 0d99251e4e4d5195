import { useEffect, useState } from 'react';

import { getAllStates, initializeStatesCache, isStatesCacheReady } from '@/api/usStates';
import type { SearchPickerItem } from '@/components/editors/searchResult';
import { useSearch } from '@/components/fields/useSearch';

import { useRestrictedVenue } from './restrictedVenue';
import type { EditorRoutes } from './routes';
import { searches, tellApart } from './searches';

export interface PickerGroup {
  group: 'authorized' | 'others';
  count: number;
}

export type PickerRow = SearchPickerItem | PickerGroup;

/** What the picker lists for a text. If loading has failed, `retry` tries again. */
export function usePickerRows(search: EditorRoutes['SearchPicker'], text: string) {
  const { searchType } = search;
  const isStates = searchType === 'state';
  const states = useStates(isStates);
  const { venue, retry: askAgain } = useRestrictedVenue(
    searchType === 'staff' ? search.venueBubbleId : undefined,
  );
  const { rows, isSearching, hasFailed, searchAgain } = useSearch(isStates ? '' : text, async (asked) =>
    searchType === 'state' ? [] : searches[searchType](asked, search),
  );

  const typed = text.toLowerCase();
  const isTyped = (name: string) => name.toLowerCase().includes(typed);
  if (isStates) {
    const found = states?.filter(({ id, name }) => isTyped(name) || isTyped(id));
    return { rows: found ?? [], isSearching: !states, venue: null, retry: undefined };
  }
  // Nobody can be picked before it is known whether the venue takes them.
  if (venue === undefined) return { rows: [], isSearching: !askAgain, venue: null, retry: askAgain };
  const retry = hasFailed ? searchAgain : undefined;
  if (venue === null) return { rows, isSearching, venue, retry };
  // The server also finds people by the name that they go by.
  const isFound = (id: string) => rows.some((person) => person.id === id);
  const authorized = venue.staff.filter(({ id, name }) => isTyped(name) || isFound(id));
  return { rows: grouped(authorized, rows), isSearching, venue, retry };
}

function grouped(authorized: SearchPickerItem[], found: SearchPickerItem[]): PickerRow[] {
  const others = found.filter((person) => !authorized.some(({ id }) => id === person.id));
  const people = tellApart([...authorized, ...others]);
  const titled = (group: PickerGroup['group'], members: SearchPickerItem[]) =>
    members.length > 0 ? [{ group, count: members.length }, ...members] : [];
  return [
    ...titled('authorized', people.slice(0, authorized.length)),
    ...titled('others', people.slice(authorized.length)),
  ];
}

/** Undefined while the states load; empty if that has failed. */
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
