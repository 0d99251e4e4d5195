import { useQueries } from '@tanstack/react-query';
import { useEffect, useState } from 'react';

import { hasNothingToShow, loadAndKeep, queries, type Read } from '@/services/data/reads';

/** With a bad signal the rest of the page mustn't wait for its last part. */
const PATIENCE_MS = 1_500;

/**
 * Whether all of these reads have been loaded or have failed, or take too long. A page that waits for this seldom grows
 * above the buttons that somebody is about to press. Its parts show the data with `useLoaded`, which loads nothing twice.
 */
export function useAreThere(reads: readonly (Read<unknown> | null | undefined | false)[]): boolean {
  const [isTooLate, setTooLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setTooLate(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  const wanted = reads.filter((read): read is Read<unknown> => Boolean(read));
  const states = useQueries(
    { queries: wanted.map((read) => ({ queryKey: read.name, queryFn: () => loadAndKeep(read) })) },
    queries,
  );
  return isTooLate || states.every((state) => state.data !== undefined || hasNothingToShow(state));
}
