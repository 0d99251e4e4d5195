import { workloadOfQueue } from '@/api/scheduling/reads';
import type { PendingShiftRequest } from '@/api/scheduling/requests/requests';
import { useLoaded } from '@/contexts/data/useLoaded';

/** The requests with what their requesters work. Until that is known, and where it can't be told, it is left out. */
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
