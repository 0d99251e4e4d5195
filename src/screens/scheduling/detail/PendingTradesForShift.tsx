import { coverageRequests } from '@/api/scheduling/reads';
import { approveShiftRequest, rejectShiftRequest } from '@/api/scheduling/requests/requests';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { ApprovalCard } from '@/components/scheduling/ApprovalCard';
import { useLoaded } from '@/contexts/data/useLoaded';
import { attempt } from '@/services/attempt';

import { FailedPart } from './FailedPart';

/** Who would cover the shift for its provider; nothing where nobody has asked. */
export function PendingTradesForShift({ shiftBubbleId }: { shiftBubbleId: string }) {
  const { data: requests, failed, ...reading } = useLoaded(coverageRequests(shiftBubbleId));
  if (failed) return <FailedPart message="The trade requests didn't load." {...reading} />;
  if (!requests?.length) return null;
  return (
    <Column gap="sm">
      <Row gap="sm">
        <Icon name="swap-horizontal" color="alert" />
        <Text shrink capitals size="label" weight="bold" color="alert" heading={2}>
          {`${requests.length} Pending Trade${requests.length === 1 ? '' : 's'}`}
        </Text>
      </Row>
      {requests.map((request) => (
        <ApprovalCard key={request.requestId} approval={request} onApprove={approve} onReject={reject} />
      ))}
    </Column>
  );
}

const approve = (requestId: string) =>
  attempt(() => approveShiftRequest(requestId), {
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
