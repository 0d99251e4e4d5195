import type { InfiniteData } from '@tanstack/react-query';

import { answerShifts } from '@/api/marketplace/interest';
import type { OpenShift } from '@/api/marketplace/openShifts';
import type { ResponseState } from '@/api/marketplace/responses';
import { createStore } from '@/lib/state/store';
import { queries } from '@/services/data/reads';

/** The pools whose answer is under way, by their keys. They show no more, unless it fails. */
export const answering = createStore<Record<string, Promise<number> | undefined>>({});

/** Resolves to how many of the pool's shifts took the answer. One answer to a pool at a time. */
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

/** Until the list has loaded again. */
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
