/*
 * Takes `usePages` through a small list of names in memory: loading a second page, changing the
 * search, reloading after a change, and searches that find nothing or never answer. The steps
 * build on each other, since what the hook shows during a new search depends on the rows of the
 * last one.
 */
import { NavigationContainer } from '@react-navigation/native';
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { changed, forgetReads, type PagedRead } from '@/services/data/reads';

import { usePages } from './usePages';

jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual('@react-navigation/native'),
  useIsFocused: () => true,
}));

const PAGE = 2;
let staff: string[];

const found = (search: string): PagedRead<string> => ({
  name: ['people', search],
  async loadPage(cursor) {
    // This promise never settles, so only the time limit on the earlier rows can clear them.
    if (search === 'slow') await new Promise(() => {});
    const from = Number(cursor ?? 0);
    const rows = staff.filter((name) => name.includes(search));
    // With five names, the first page gives the cursor '2', that one gives '4', and '4' gives
    // null, as 4 + 2 isn't below 5.
    const next = from + PAGE < rows.length ? String(from + PAGE) : null;
    return { rows: rows.slice(from, from + PAGE), next };
  },
});

afterEach(forgetReads);

test('brings page after page, keeps the rows while another search loads, and follows changes', async () => {
  staff = ['Ada', 'Elena', 'Hana', 'Maya', 'Nora'];
  const { result, rerender } = renderHook(({ search }: { search: string }) => usePages(found(search)), {
    initialProps: { search: '' },
    wrapper: NavigationContainer,
  });
  await waitFor(() => expect(result.current.data).toEqual(['Ada', 'Elena']));
  act(() => result.current.loadMore!());
  await waitFor(() => expect(result.current.data).toEqual(['Ada', 'Elena', 'Hana', 'Maya']));

  rerender({ search: 'a' });
  // Checked without waiting, as the four old rows must stand in from the first render of the new
  // search.
  expect(result.current.data).toEqual(['Ada', 'Elena', 'Hana', 'Maya']);
  await waitFor(() => expect(result.current.data).toEqual(['Ada', 'Elena']));

  staff = ['Dana'];
  act(() => changed('people'));
  await waitFor(() => expect(result.current.data).toEqual(['Dana']));
  expect(result.current.loadMore).toBeUndefined();

  // Nobody is called Zoe. This says nothing about the next name, which is still being looked up.
  rerender({ search: 'Zoe' });
  await waitFor(() => expect(result.current.data).toEqual([]));
  rerender({ search: 'Dan' });
  expect(result.current.data).toBeUndefined();
  await waitFor(() => expect(result.current.data).toEqual(['Dana']));

  // Otherwise Dana would pass for the result of the slow search.
  rerender({ search: 'slow' });
  await waitFor(() => expect(result.current.data).toBeUndefined());
});
