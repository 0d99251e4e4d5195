import { coverageRequests } from '@/api/scheduling/reads';
import { approveShiftRequest, rejectShiftRequest } from '@/api/scheduling/requests/requests';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { ApprovalCard } from '@/components/scheduling/ApprovalCard';
import { useLoaded } from '@/contexts/data/useLoaded';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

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
  decide(
    approveShiftRequest(requestId),
    'Approved',
    'The trade has been approved.',
    'Failed to approve trade.',
  );

const reject = (requestId: string, reason?: string) =>
  decide(
    rejectShiftRequest(requestId, reason),
    'Rejected',
    'The trade has been rejected.',
    'Failed to reject trade.',
  );

async function decide(decision: Promise<void>, title: string, done: string, failed: string) {
  try {
    await decision;
    showAlert(title, done);
    return true;
  } catch (error) {
    showAlert('Error', explainError(error, failed));
    return false;
  }
}
