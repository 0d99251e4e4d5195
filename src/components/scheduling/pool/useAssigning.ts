import { useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';

import { triggerEventChatSync } from '@/api/scheduling/events/eventChatSync';
import {
  assignShiftGroupUsers,
  OverlapConflict,
  type ApprovalGroup,
  type GroupAssignment,
} from '@/api/scheduling/requests/pools';
import { mayAssign } from '@/api/scheduling/shifts/staffFit';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { explainError } from '@/lib/text/errorText';
import { attempt } from '@/services/attempt';
import { reloaded } from '@/services/data/reads';

/** What has to be updated after somebody got a shift or lost it. */
export function useStaffingFollowUp(logTag: string) {
  const { refreshCurrentShift } = useShift();
  return (eventId: string): void => {
    if (eventId) void triggerEventChatSync(eventId, logTag);
    // Schedulers work shifts too, so this may have been the user's own shift.
    void Promise.resolve(refreshCurrentShift()).catch(() => {});
  };
}

/** Opens the question whether a bidder is to leave the pool. */
export function useDeclining() {
  const { navigate } = useNavigation();
  return (pool: ApprovalGroup, userBubbleId: string): void => {
    const { userName, primaryRole, photoUrl: avatarUrl } = bidderIn(pool, userBubbleId) ?? {};
    const { poolShiftBubbleIds } = pool;
    navigate('DeclineBidder', { poolShiftBubbleIds, userBubbleId, userName, primaryRole, avatarUrl });
  };
}

/** What a scheduler does with the bidders of a pool. The server tells the people concerned. */
export function useAssigning(
  logTag: string,
  /** What the user is told once the bidders have their shifts, if the screen doesn't show it. */
  success?: (
    pool: ApprovalGroup,
    assignments: GroupAssignment[],
  ) => readonly [title: string, message: string],
) {
  const followUp = useStaffingFollowUp(logTag);
  /** The pools in which somebody is being assigned. Several pools can be busy at the same time. */
  const [assigning, setAssigning] = useState<readonly string[]>([]);
  const running = useRef(new Set<string>());

  async function assign(pool: ApprovalGroup, userIds: string[]): Promise<void> {
    const { groupKey, eventId, poolShiftBubbleIds } = pool;
    if (userIds.length === 0 || running.current.has(groupKey)) return;
    running.current.add(groupKey);
    setAssigning([...running.current]);
    const assignThem = async () =>
      (await mayAssign(userIds, eventId)) && assignShiftGroupUsers(poolShiftBubbleIds, userIds);
    const isDone = await attempt(assignThem, {
      explain: (error) =>
        error instanceof OverlapConflict
          ? {
              title: 'Overlap conflict',
              message: `${bidderIn(pool, error.userBubbleId)?.userName ?? 'This provider'} already has an overlapping shift. Decline them from the pool or assign someone else.`,
            }
          : { title: 'Assignment failed', message: explainError(error, 'Failed to assign.') },
      success: success && (({ assignments }) => success(pool, assignments)),
    });
    if (isDone) {
      followUp(eventId);
      // Before this reload, the pool still offers the people who have just got its shifts.
      await reloaded('marketplace');
    }
    running.current.delete(groupKey);
    setAssigning([...running.current]);
  }

  return {
    assign: (pool: ApprovalGroup, userIds: string[]) => void assign(pool, userIds),
    isAssigning: ({ groupKey }: ApprovalGroup) => assigning.includes(groupKey),
    decline: useDeclining(),
  };
}

export const bidderIn = ({ interestedBidders }: ApprovalGroup, id: string | undefined) =>
  interestedBidders.find(({ userBubbleId }) => userBubbleId === id);
