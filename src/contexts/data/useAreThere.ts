import { useQueries } from '@tanstack/react-query';

import { hasNothingToShow, loadAndKeep, queries, type Read } from '@/services/data/reads';

/**
 * Whether all of these have been loaded or have failed, for a page that would otherwise grow above the buttons that
 * somebody is about to press. Its parts show them with `useLoaded`, which asks for nothing twice.
 */
export function useAreThere(reads: readonly (Read<unknown> | null)[]): boolean {
  const wanted = reads.filter((read) => read !== null);
  const states = useQueries(
    { queries: wanted.map((read) => ({ queryKey: read.name, queryFn: () => loadAndKeep(read) })) },
    queries,
  );
  return states.every((state) => state.data !== undefined || hasNothingToShow(state));
}
