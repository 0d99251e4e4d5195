import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import type { ApprovalGroup, PoolBidder } from '@/api/scheduling/requests/pools';
import { groupOfShift } from '@/api/scheduling/reads';
import type { ScheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { updateShift } from '@/api/scheduling/shifts/shiftWrites';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { BidderPoolPanel } from '@/components/scheduling/BidderPoolPanel';
import { Skeleton } from '@/components/states/Skeleton';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { changed } from '@/services/data/reads';

import { FailedPart } from './FailedPart';

/** Who wants the shift, to choose one of them. */
export function BiddersSection({ shift }: { shift: ScheduledShift }) {
  const { data: pool, failed, ...reading } = useLoaded(groupOfShift(shift.shiftId));
  if (failed) return <FailedPart message="The bidders didn't load." {...reading} />;
  if (pool === undefined) return <Skeleton height={120} />;
  if (!pool?.interestedBidders.length) return null;
  return <Bidders shift={shift} pool={pool} />;
}

function Bidders({ shift, pool }: { shift: ScheduledShift; pool: ApprovalGroup }) {
  const { navigate } = useNavigation();
  const { interestedBidders, poolShiftBubbleIds } = pool;
  const [selectedId, select] = useState<string | null>(null);
  const [isAssigning, run] = useOneAtATime();
  const findBidder = (id: string | null) => interestedBidders.find(({ userBubbleId }) => userBubbleId === id);
  const selected = findBidder(selectedId);

  function assign() {
    if (!selected) return;
    if (selected.reaffirmRequiredAt) {
      showAlert('Awaiting re-confirmation', 'This bidder hasn’t confirmed the new shift time yet.');
      return;
    }
    void confirmReplacing(shift, selected).then(async (isWanted) => {
      if (isWanted && (await run(() => assignBidder(shift, selected)))) select(null);
    });
  }

  function decline(id: string) {
    const bidder = findBidder(id);
    if (!bidder) return;
    if (id === selectedId) select(null);
    const { userBubbleId, userName, primaryRole, photoUrl: avatarUrl } = bidder;
    navigate('DeclineBidder', { poolShiftBubbleIds, userBubbleId, userName, primaryRole, avatarUrl });
  }

  return (
    <Column background="surface" border radius="lg" pad="md" gap="md">
      <Text size="heading" weight="bold" heading={2}>
        {`Interested in this shift (${interestedBidders.length})`}
      </Text>
      <BidderPoolPanel
        group={pool}
        selectionMode="single"
        assignButtonLabel="Assign to this shift"
        selectedUserIds={new Set(selected && [selected.userBubbleId])}
        onToggleSelect={(id) => select(id === selectedId ? null : id)}
        onAssignSelected={assign}
        isAssigning={isAssigning}
        onDeclineBidder={decline}
      />
    </Column>
  );
}

/** An opening of the same pool may still be free while this shift has its provider. */
function confirmReplacing(
  { providerId, providerName }: ScheduledShift,
  bidder: PoolBidder,
): Promise<boolean> {
  if (!providerId) return Promise.resolve(true);
  const before = providerName ?? 'the provider';
  return new Promise((answer) =>
    showAlert(
      `Replace ${before}?`,
      `This shift already has its provider. ${bidder.userName ?? 'The bidder'} would take the place of ${before}.`,
      [
        { text: 'Keep', style: 'cancel', onPress: () => answer(false) },
        { text: 'Replace', style: 'destructive', onPress: () => answer(true) },
      ],
    ),
  );
}

/** An open shift becomes a draft again: the provider hears of it once it is published. */
async function assignBidder(shift: ScheduledShift, { userBubbleId, userName }: PoolBidder): Promise<boolean> {
  const { shiftId, providerId = null, bubbleStatus } = shift;
  const status = bubbleStatus?.toLowerCase() === 'open' ? 'Unpublished' : undefined;
  const before = { providerId, status: bubbleStatus };
  try {
    await updateShift(shiftId, { providerId: userBubbleId, status }, before);
    const done = userName ? `${userName} has been assigned to this shift.` : 'Provider has been assigned.';
    showAlert('Assigned', done);
    return true;
  } catch (error) {
    showAlert('Assign failed', explainError(error, 'Please try again.'));
    // What stood in the way may not show yet.
    changed('marketplace');
    return false;
  }
}
