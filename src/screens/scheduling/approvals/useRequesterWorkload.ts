import { workloadOfQueue } from '@/api/scheduling/reads';
import type { PendingShiftRequest } from '@/api/scheduling/requests/requests';
import { useLoaded } from '@/contexts/data/useLoaded';

/** Adds to each coverage request how much its requester works. This is missing until it is loaded, or if it can't be. */
export function useRequesterWorkload(requests: PendingShiftRequest[] | undefined) {
  const decisions = requests?.map(({ requestId, requesterId, startDate, endDate }) => ({
    key: requestId,
    userBubbleIds: [requesterId],
    startDate,
    endDate,
  }));
  const { data: workload } = useLoaded(decisions?.length ? workloadOfQueue(decisions) : null);
  return requests?.map((request) => ({
    ...request,
    requesterStats: workload?.get(request.requestId)?.get(request.requesterId),
  }));
}
