/*
 * Carries out a scheduler's decisions and reports them in alerts. Bids use the shared
 * useAssigning, which gets its tag and its success message from here, while useDecisions handles
 * coverage requests. Its two methods run the server call through attempt and call followUp for the
 * event only after success.
 */
import { useNavigation } from '@react-navigation/native';

import type { ApprovalGroup, GroupAssignment } from '@/api/scheduling/requests/pools';
import {
  approveShiftRequest,
  rejectShiftRequest,
  type PendingShiftRequest,
} from '@/api/scheduling/requests/requests';
import { mayAssign } from '@/api/scheduling/shifts/staffFit';
import { bidderIn, useAssigning, useStaffingFollowUp } from '@/components/scheduling/pool/useAssigning';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';

const TAG = 'PendingApprovals';

export const useBidDecisions = () => useAssigning(TAG, describeAssigned);

/**
 * A single assignment names the provider, as in "Ann has been assigned to Fair.", and two give "2
 * providers have been assigned to Fair." If the bidder isn't found in the pool, the text falls
 * back to "Provider has".
 */
function describeAssigned(pool: ApprovalGroup, assignments: GroupAssignment[]) {
  const [first, ...others] = assignments;
  const who =
    others.length === 0
      ? `${bidderIn(pool, first?.userBubbleId)?.userName ?? 'Provider'} has`
      : `${assignments.length} providers have`;
  // "as const" makes this a pair of title and message instead of an array of any length.
  return ['Assigned', `${who} been assigned to ${pool.eventName}.`] as const;
}

/** What a scheduler does with coverage requests. */
export function useDecisions() {
  const { navigate } = useNavigation();
  const followUp = useStaffingFollowUp(TAG);
  return {
    async approve(request: PendingShiftRequest): Promise<boolean> {
      const { requestId, requesterId, requesterName, shiftId, eventId } = request;
      // The fit is checked first. If mayAssign yields false, the && stops there and the request is
      // not approved.
      const approveIt = async () =>
        (await mayAssign([requesterId], eventId)) && approveShiftRequest(requestId);
      const isDone = await attempt(approveIt, {
        failureTitle: 'Error',
        failureMessage: 'Failed to approve request.',
      });
      // Without an approval there is neither a follow-up nor a success alert.
      if (!isDone) return false;
      followUp(eventId);
      // The button that opens the shift is left out when the request names no shift.
      showAlert('Approved', `${requesterName || 'The provider'} has been assigned to this shift.`, [
        ...(shiftId ? [{ text: 'View Shift', onPress: () => navigate('EventPage', { shiftId }) }] : []),
        { text: 'OK' },
      ]);
      return true;
    },

    async reject({ requestId, eventId }: PendingShiftRequest, reason?: string): Promise<boolean> {
      const isDone = await attempt(() => rejectShiftRequest(requestId, reason), {
        failureTitle: 'Error',
        failureMessage: 'Failed to reject request.',
        success: () => ['Rejected', 'The shift request has been rejected.'],
      });
      // The result is returned either way, so the caller can tell a failed rejection from a
      // completed one.
      if (isDone) followUp(eventId);
      return isDone;
    },
  };
}
