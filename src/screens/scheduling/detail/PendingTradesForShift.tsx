import { coverageRequests } from '@/api/scheduling/reads';
import {
  approveShiftRequest,
  rejectShiftRequest,
  type PendingShiftRequest,
} from '@/api/scheduling/requests/requests';
import { mayAssign } from '@/api/scheduling/shifts/staffFit';
import { Section } from '@/components/basics/SectionTitle';
import { ApprovalCard } from '@/components/scheduling/ApprovalCard';
import { FailedPart } from '@/components/states/FailedPart';
import { useLoaded } from '@/contexts/data/useLoaded';
import { countOf } from '@/lib/text/countOf';
import { attempt } from '@/services/attempt';

/** The colleagues who ask to cover the shift for its provider. Shows nothing if nobody has asked. */
export function PendingTradesForShift({ shiftBubbleId }: { shiftBubbleId: string }) {
  const { data: requests, failed, ...reading } = useLoaded(coverageRequests(shiftBubbleId));
  if (failed) return <FailedPart message="The trade requests didn't load." {...reading} />;
  if (!requests?.length) return null;
  return (
    <Section icon="swap-horizontal" title={countOf(requests.length, 'Pending Trade')} color="alert">
      {requests.map((request) => (
        <ApprovalCard
          key={request.requestId}
          approval={request}
          onApprove={() => approve(request)}
          onReject={reject}
        />
      ))}
    </Section>
  );
}

const approve = ({ requestId, requesterId, eventId }: PendingShiftRequest) =>
  attempt(async () => (await mayAssign([requesterId], eventId)) && approveShiftRequest(requestId), {
    failureTitle: 'Error',
    failureMessage: 'Failed to approve trade.',
    success: () => ['Approved', 'The trade has been approved.'],
  });

const reject = (requestId: string, reason?: string) =>
  attempt(() => rejectShiftRequest(requestId, reason), {
    failureTitle: 'Error',
    failureMessage: 'Failed to reject trade.',
    success: () => ['Rejected', 'The trade has been rejected.'],
  });
