import { useState } from 'react';

import type { ApprovalGroup } from '@/api/scheduling/requests/pools';
import { toggled } from '@/lib/toggled';

/** The people picked in each pool, in the order of picking. A bidder who no longer wants the shift drops out. */
export function usePicks(pools: readonly ApprovalGroup[] | undefined) {
  const [picks, setPicks] = useState<Record<string, readonly string[]>>({});

  function picksOf({ groupKey }: ApprovalGroup): ReadonlySet<string> {
    const bidders = pools?.find((pool) => pool.groupKey === groupKey)?.interestedBidders ?? [];
    const picked = picks[groupKey] ?? [];
    return new Set(picked.filter((id) => bidders.some(({ userBubbleId }) => userBubbleId === id)));
  }

  return {
    picksOf,
    toggle(pool: ApprovalGroup, userId: string) {
      const next = toggled([...picksOf(pool)], userId);
      setPicks((held) => ({ ...held, [pool.groupKey]: next }));
    },
  };
}
