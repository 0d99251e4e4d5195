/*
 * Lists a pool's bidders as checkable chips, then a button or a hint, then the folded lists of
 * declined and assigned people. Each render gathers the openings and the caller's picks into one
 * object, and the rules in pool/picking decide from it which chips react, whether assigning is
 * possible and what the label says. Presses go back through the callbacks, and nothing changes
 * here until the caller passes new props.
 */
import type { ApprovalGroup } from '@/api/scheduling/requests/pools';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { Text } from '../basics/Text';
import { BidderChip } from './pool/BidderChip';
import { assignLabel, canAssign, canToggle, type Picks } from './pool/picking';
import { AssignedUsers, DeclinedUsers } from './pool/PoolMembers';

export interface BidderPoolPanelProps extends Partial<Pick<Picks, 'selectionMode' | 'maxSelections'>> {
  /**
   * Only these four fields are needed, so a caller without a whole ApprovalGroup can use the panel
   * too.
   */
  group: Pick<ApprovalGroup, 'openingsRemaining' | 'interestedBidders' | 'declinedUsers' | 'assignedUsers'>;
  /** The legacy ids of the picked people. */
  selectedUserIds: ReadonlySet<string>;
  onToggleSelect: (userBubbleId: string) => void;
  onAssignSelected: () => void;
  isAssigning: boolean;
  /** The button's label while somebody is picked. */
  assignButtonLabel?: string;
  /**
   * Without this callback no chip offers to decline.
   */
  onDeclineBidder?: (userBubbleId: string) => void;
  /** The legacy id of the bidder who is being declined. */
  decliningUserId?: string | null;
}

/**
 * The people of a pool: the bidders to pick from, those who have declined, and those who already have a shift. The caller
 * keeps the picks.
 */
export function BidderPoolPanel({
  group,
  selectedUserIds,
  onToggleSelect,
  onAssignSelected,
  isAssigning,
  selectionMode = 'multi',
  maxSelections,
  assignButtonLabel,
  onDeclineBidder,
  decliningUserId,
}: BidderPoolPanelProps) {
  const { openingsRemaining, interestedBidders, declinedUsers, assignedUsers } = group;
  // The status line, the chips and the button all judge this same object, so they can't disagree
  // within a render.
  const picks = { openingsRemaining, selectedUserIds, selectionMode, maxSelections };
  // The label serves the button and the hint alike, so it also has to explain why nothing can be
  // assigned, as "All openings filled" does.
  const label = assignLabel(picks, assignButtonLabel);
  return (
    <Column gap="sm">
      <Row wrap justify="between" gap="sm">
        <Text size="caption" weight="semiBold" color="textQuiet">
          {`INTERESTED (${interestedBidders.length})`}
        </Text>
        <State {...picks} />
      </Row>
      {interestedBidders.length === 0 && (
        <Text color="textQuiet" style={{ fontStyle: 'italic' }}>
          No interested bidders yet.
        </Text>
      )}
      {interestedBidders.map((bidder) => {
        const { userBubbleId } = bidder;
        // A bidder who is being declined loses the decline button and can't be newly picked. If
        // already picked, the decline alone doesn't lock the chip, so the pick can still be taken
        // back.
        const isDeclining = userBubbleId === decliningUserId;
        const isPicked = selectedUserIds.has(userBubbleId);
        return (
          <BidderChip
            key={userBubbleId}
            bidder={bidder}
            isPicked={isPicked}
            disabled={!canToggle(bidder, picks) || (isDeclining && !isPicked)}
            onPress={() => onToggleSelect(userBubbleId)}
            onDecline={onDeclineBidder && !isDeclining ? () => onDeclineBidder(userBubbleId) : undefined}
          />
        );
      })}
      {isAssigning || canAssign(picks) ? (
        <Button kind="go" label={label} busy={isAssigning} onPress={onAssignSelected} />
      ) : (
        <Hint text={label} />
      )}
      <DeclinedUsers people={declinedUsers} />
      <AssignedUsers people={assignedUsers} />
    </Column>
  );
}

/**
 * Single mode is settled first, since a count against the openings says nothing there: one pick is
 * ready, anything else shows no status.
 */
function State({ selectionMode, openingsRemaining, selectedUserIds: { size } }: Picks) {
  if (selectionMode === 'single') return size === 1 ? <Done text="Ready to assign" /> : null;
  if (openingsRemaining === 0) return <Done text="Group filled" />;
  // The count may exceed the openings when one is lost after picking: three picks for two openings
  // read "3 of 2 selected".
  return (
    <Text size="note" color="textQuiet">
      {`${size} of ${openingsRemaining} selected`}
    </Text>
  );
}

const Done = ({ text }: { text: string }) => (
  <Text size="note" weight="semiBold" color="success">
    {text}
  </Text>
);

/** Takes the place of the button as long as there is nothing to press. */
function Hint({ text }: { text: string }) {
  // Keeps the role of a button but is marked disabled and has no press handler, so a screen reader
  // still finds the action and hears that it is unavailable.
  return (
    <Row
      accessible
      accessibilityRole="button"
      aria-disabled
      justify="center"
      padX="md"
      radius="md"
      background="inputBackground"
      style={{ minHeight: 56 }}
    >
      <Text shrink size="action" weight="semiBold" color="textQuiet" align="center">
        {text}
      </Text>
    </Row>
  );
}
