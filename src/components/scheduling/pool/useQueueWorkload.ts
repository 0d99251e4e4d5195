/*
 * Gathers the pools and requests of a queue into one list of decisions, asks for the workload of
 * that list in one go, and hands both lists back with the figures attached. The loaded map is read
 * in two steps: by the key of the pool or request, then by user.
 */
import { workloadOfQueue } from '@/api/scheduling/reads';
import type { ApprovalGroup } from '@/api/scheduling/requests/pools';
import type { PendingShiftRequest } from '@/api/scheduling/requests/requests';
import { useLoaded } from '@/contexts/data/useLoaded';

/** The queue with what everybody in it works. Until that is known, and where it can't be told, it is left out. */
export function useQueueWorkload(
  pools: ApprovalGroup[] | undefined,
  requests: PendingShiftRequest[] | undefined,
) {
  const decisions = [
    ...(pools ?? []).map(({ groupKey, interestedBidders, startDate, endDate }) => ({
      key: groupKey,
      userBubbleIds: interestedBidders.map(({ userBubbleId }) => userBubbleId),
      startDate,
      endDate,
    })),
    ...(requests ?? []).map(({ requestId, requesterId, startDate, endDate }) => ({
      key: requestId,
      userBubbleIds: [requesterId],
      startDate,
      endDate,
    })),
  ];
  // Both lists have to be there before a read is built, so pools that arrive first go out without
  // figures. An empty queue builds none either.
  const { data: workload } = useLoaded(
    pools && requests && decisions.length > 0 ? workloadOfQueue(decisions) : null,
  );
  // A list that is undefined stays undefined, so callers can still tell it from an empty one.
  return {
    pools: pools?.map((pool) => ({
      ...pool,
      interestedBidders: pool.interestedBidders.map((bidder) => ({
        ...bidder,
        stats: workload?.get(pool.groupKey)?.get(bidder.userBubbleId),
      })),
    })),
    requests: requests?.map((request) => ({
      ...request,
      requesterStats: workload?.get(request.requestId)?.get(request.requesterId),
    })),
  };
}
