import { useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';

import { triggerEventChatSync } from '@/api/scheduling/events/eventChatSync';
import { assignShiftGroupUsers, OverlapConflict, type ApprovalGroup } from '@/api/scheduling/requests/pools';
import {
  approveShiftRequest,
  rejectShiftRequest,
  type PendingShiftRequest,
} from '@/api/scheduling/requests/requests';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';

const TAG = 'PendingApprovals';

/** What a scheduler does with bids and coverage requests. The server tells the people concerned. */
export function useDecisions() {
  const { navigate } = useNavigation();
  const { refreshCurrentShift } = useShift();
  /** Each pool is busy by itself. */
  const [assigning, setAssigning] = useState<readonly string[]>([]);
  const running = useRef(new Set<string>());

  function followUp(eventId: string): void {
    if (eventId) void triggerEventChatSync(eventId, TAG);
    // Schedulers work shifts too.
    void Promise.resolve(refreshCurrentShift()).catch(() => {});
  }

  async function assign(pool: ApprovalGroup, userIds: string[]): Promise<void> {
    const { groupKey, eventId, eventName, interestedBidders, poolShiftBubbleIds } = pool;
    if (userIds.length === 0 || running.current.has(groupKey)) return;
    const nameOf = (id: string) =>
      interestedBidders.find(({ userBubbleId }) => userBubbleId === id)?.userName;
    running.current.add(groupKey);
    setAssigning([...running.current]);
    await attempt(() => assignShiftGroupUsers(poolShiftBubbleIds, userIds), {
      explain: (error) =>
        error instanceof OverlapConflict
          ? {
              title: 'Overlap conflict',
              message: `${nameOf(error.userBubbleId) ?? 'This provider'} already has an overlapping shift. Decline them from the pool or assign someone else.`,
            }
          : { title: 'Assignment failed', message: explainError(error, 'Failed to assign.') },
      success: ({ assignedCount, assignments }) => [
        'Assigned',
        assignedCount === 1
          ? `${nameOf(assignments[0]?.userBubbleId ?? '') ?? 'Provider'} has been assigned to ${eventName}.`
          : `${assignedCount} providers have been assigned to ${eventName}.`,
      ],
    }).then((isDone) => isDone && followUp(eventId));
    running.current.delete(groupKey);
    setAssigning([...running.current]);
  }

  return {
    assign: (pool: ApprovalGroup, userIds: string[]) => void assign(pool, userIds),
    isAssigning: ({ groupKey }: ApprovalGroup) => assigning.includes(groupKey),

    decline({ poolShiftBubbleIds, interestedBidders }: ApprovalGroup, userBubbleId: string): void {
      const bidder = interestedBidders.find((other) => other.userBubbleId === userBubbleId);
      navigate('DeclineBidder', {
        poolShiftBubbleIds,
        userBubbleId,
        userName: bidder?.userName,
        primaryRole: bidder?.primaryRole,
        avatarUrl: bidder?.photoUrl,
      });
    },

    async approve({ requestId, requesterName, shiftId, eventId }: PendingShiftRequest): Promise<boolean> {
      const isDone = await attempt(() => approveShiftRequest(requestId), {
        failureTitle: 'Error',
        failureMessage: 'Failed to approve request.',
      });
      if (!isDone) return false;
      followUp(eventId);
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
      if (isDone) followUp(eventId);
      return isDone;
    },
  };
}
