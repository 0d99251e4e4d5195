import { useState } from 'react';

import type { ApprovalGroup, PoolBidder } from '@/api/scheduling/requests/pools';
import { groupOfShift } from '@/api/scheduling/reads';
import type { ScheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { isDraftShift } from '@/api/scheduling/shifts/shiftStatus';
import { mayAssign } from '@/api/scheduling/shifts/staffFit';
import { updateShift } from '@/api/scheduling/shifts/shiftWrites';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { BidderPoolPanel } from '@/components/scheduling/BidderPoolPanel';
import { useSending } from '@/components/forms/useSending';
import { bidderIn, useDeclining } from '@/components/scheduling/pool/useAssigning';
import { FailedPart } from '@/components/states/FailedPart';
import { Skeleton } from '@/components/states/Skeleton';
import { useLoaded } from '@/contexts/data/useLoaded';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { showAlert } from '@/services/alert';
import { ask } from '@/services/ask';

import { orShowWhy } from './orShowWhy';

/** The providers who want the shift, of whom the scheduler can choose one. */
export function BiddersSection({ shift }: { shift: ScheduledShift }) {
  const { data: pool, failed, ...reading } = useLoaded(groupOfShift(shift.shiftId));
  if (failed) return <FailedPart message="The bidders didn't load." {...reading} />;
  if (pool === undefined) return <Skeleton height={120} />;
  if (!pool?.interestedBidders.length) return null;
  return <Bidders shift={shift} pool={pool} />;
}

function Bidders({ shift, pool }: { shift: ScheduledShift; pool: ApprovalGroup }) {
  const [selectedId, select] = useState<string>();
  const { isSending: isAssigning, run } = useSending();
  const openDecline = useDeclining();
  const selected = bidderIn(pool, selectedId);

  function assign() {
    if (!selected) return;
    if (selected.reaffirmRequiredAt) {
      showAlert('Awaiting re-confirmation', 'This bidder hasn’t confirmed the new shift time yet.');
      return;
    }
    void run(
      async () => {
        if (!(await mayAssign([selected.userBubbleId], pool.eventId))) return false;
        if (!(await confirmReplacing(shift, selected))) return false;
        await orShowWhy(sendAgainIfLost(() => assignBidder(shift, selected)));
        select(undefined);
      },
      {
        failureTitle: 'Assign failed',
        success: () => ['Assigned', assignedSentence(shift, selected)],
      },
    );
  }

  function decline(id: string) {
    if (id === selectedId) select(undefined);
    openDecline(pool, id);
  }

  return (
    <Card gap="md">
      <SectionTitle title={`Interested in this shift (${pool.interestedBidders.length})`} />
      <BidderPoolPanel
        group={pool}
        selectionMode="single"
        assignButtonLabel="Assign to this shift"
        selectedUserIds={new Set(selected && [selected.userBubbleId])}
        onToggleSelect={(id) => select(id === selectedId ? undefined : id)}
        onAssignSelected={assign}
        isAssigning={isAssigning}
        onDeclineBidder={decline}
      />
    </Card>
  );
}

/** Asks before a bidder replaces the shift's provider, since the pool may have another shift that is still free. */
function confirmReplacing(
  { providerId, providerName }: ScheduledShift,
  bidder: PoolBidder,
): Promise<boolean> {
  if (!providerId) return Promise.resolve(true);
  const before = providerName ?? 'the provider';
  return ask(
    `Replace ${before}?`,
    `This shift already has a provider. ${bidder.userName ?? 'The bidder'} would replace ${before}.`,
    { yes: 'Replace', no: 'Keep', isDestructive: true },
  );
}

function assignedSentence(shift: ScheduledShift, { userName }: PoolBidder): string {
  const done = userName ? `${userName} has been assigned to this shift.` : 'Provider has been assigned.';
  return isOpen(shift) || isDraftShift({ status: shift.bubbleStatus })
    ? `${done} Publish it to notify them.`
    : done;
}

const isOpen = ({ bubbleStatus }: ScheduledShift) => bubbleStatus?.toLowerCase() === 'open';

/** Assigns a bidder. An open shift becomes a draft again, so the provider hears of it only once it is published. */
function assignBidder(shift: ScheduledShift, { userBubbleId }: PoolBidder): Promise<void> {
  const { shiftId, providerId, bubbleStatus } = shift;
  const status = isOpen(shift) ? 'Unpublished' : undefined;
  const before = { providerId: providerId ?? null, status: bubbleStatus };
  return updateShift(shiftId, { providerId: userBubbleId, status }, before);
}
