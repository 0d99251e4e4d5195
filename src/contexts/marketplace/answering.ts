import type { InfiniteData } from '@tanstack/react-query';

import { answerShifts } from '@/api/marketplace/interest';
import type { OpenShift } from '@/api/marketplace/openShifts';
import type { ResponseState } from '@/api/marketplace/responses';
import { createStore } from '@/lib/state/store';
import { queries } from '@/services/data/reads';

/**
 * The pools of open shifts that the provider has just answered, by their keys. They are hidden while the answer is sent, and
 * come back if it fails.
 */
export const answering = createStore<Record<string, Promise<number> | undefined>>({});

/**
 * Sends the provider's answer to a pool of open shifts, one answer at a time. Resolves to how many of its shifts took the
 * answer.
 */
export function respondToPool(pool: OpenShift, state: ResponseState): Promise<number> {
  const { groupKey, poolShiftIds, shiftUuid } = pool;
  const sent =
    answering.current()[groupKey] ??
    answerShifts(poolShiftIds.length > 0 ? poolShiftIds : [shiftUuid], state, pool)
      .then((taken) => {
        takeOff(groupKey);
        return taken;
      })
      .finally(() => answering.change({ [groupKey]: undefined }));
  answering.change({ [groupKey]: sent });
  return sent;
}

/** Hides a pool until the list has loaded again. */
function takeOff(groupKey: string): void {
  queries.setQueriesData<InfiniteData<{ rows: OpenShift[] }>>(
    { queryKey: ['marketplace'], predicate: ({ queryKey }) => queryKey[2] === 'open' },
    (known) =>
      known && {
        ...known,
        pages: known.pages.map((page) => ({
          ...page,
          rows: page.rows.filter((pool) => pool.groupKey !== groupKey),
        })),
      },
  );
}
