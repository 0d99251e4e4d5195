/*
 * Lists the viewer's bids on moved shifts and lets them confirm or withdraw each one. The section
 * loads the bids by user id and draws a MovedShift for each. Both answers run through the same
 * `settle`, which takes the bid out of the loaded list and sends the write. No answer is kept in
 * component state: a bid disappears because the shared list no longer has it.
 */
import {
  clearShiftResponses,
  reaffirmInterestGroup,
  type PendingReaffirmation,
  type SeenTimes,
} from '@/api/marketplace/interest';
import { reaffirmations } from '@/api/marketplace/reads';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { LegacyUserId } from '@/lib/ids';
import { formatClocks, formatDateShort } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Card } from '../basics/Card';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { WholeWords } from '../basics/WholeWords';
import { Columns } from '../screen/Columns';
import { AnswerButton } from '../basics/AnswerButton';

const AMBER = '#FAB515';

/**
 * Asks providers whether they still want shifts that were moved after they had asked for them. Draws nothing if there are
 * none.
 */
export function ReaffirmInterestSection() {
  const userId = useAuth().user?.userId;
  // The hook has to run on every render, so it is given null while no user is known. The empty
  // default makes a list that has not loaded look like one without bids, so nothing flashes up.
  const { data = [] } = useLoaded(userId ? reaffirmations(userId) : null);
  // Past this line `userId` is certain, which MovedShift needs for naming the list it changes.
  if (!userId || data.length === 0) return null;
  return (
    <Card tone={AMBER} radius="lg" gap="md">
      <Row gap={12}>
        <IconDisc icon="time" color="alert" size={44} />
        <Column fill gap={2}>
          <WholeWords size="action" weight="bold" heading={2}>
            {data.length === 1
              ? 'A shift you bid on was rescheduled'
              : `${data.length} shifts you bid on were rescheduled`}
          </WholeWords>
          <Text size="label" color="textSecondary">
            Confirm whether the new time still works for you.
          </Text>
        </Column>
      </Row>
      <Columns most={2}>
        {data.map((bid) => (
          <MovedShift key={bid.shiftId} bid={bid} userId={userId} />
        ))}
      </Columns>
    </Card>
  );
}

function MovedShift({ bid, userId }: { bid: PendingReaffirmation; userId: LegacyUserId }) {
  const { shiftId, eventName, oldStart, oldEnd, newStart, newEnd, eventTimeZone } = bid;

  // Takes the write as an argument, because confirming and withdrawing differ in nothing else. The
  // new start and end go along with the id, so the answer states which times the provider saw on
  // the card and not just which shift.
  const settle = (write: (answered: SeenTimes & { shiftIds: string[] }) => Promise<number>) =>
    attempt(
      async () => {
        // The filter describes the list without this shift, and leaves the other bids as they are.
        // The write resolves to a number of settled bids.
        const settled = await showAtOnce(
          reaffirmations(userId),
          (bids) => bids.filter((other) => other.shiftId !== shiftId),
          () => write({ shiftIds: [shiftId], startDate: newStart, endDate: newEnd }),
        );
        // Zero is not an error, so `attempt` would not report it. The provider is told separately
        // that their answer changed nothing.
        if (settled === 0) {
          showAlert('Nothing to update', 'This shift has since been filled or withdrawn. See My Responses.');
        }
      },
      { failureTitle: 'Could not update' },
    );

  // Only withdrawing asks for confirmation, as it gives up the bid. "Still interested" settles at
  // once.
  function askToWithdraw() {
    askFirst(
      'No longer interested?',
      `This withdraws your bid on ${eventName ?? 'this shift'}. You can bid again from Open Shifts if it still fits.`,
      { yes: 'Withdraw', isDestructive: true, then: () => settle(clearShiftResponses) },
    );
  }

  // Old and new times are drawn independently, so a bid that lacks one of them still shows the
  // other and both answers.
  return (
    <Column gap="sm">
      <Text size="action" weight="bold">
        {eventName ?? 'Shift'}
      </Text>
      {oldStart && (
        <Text color="textQuiet" style={{ textDecorationLine: 'line-through' }}>
          {`Was ${formatWindow(oldStart, oldEnd, eventTimeZone)}`}
        </Text>
      )}
      {newStart && (
        <Text size="action" weight="bold">{`Now ${formatWindow(newStart, newEnd, eventTimeZone)}`}</Text>
      )}
      <Row wrap gap="sm" align="stretch">
        <AnswerButton
          label="No longer"
          accessibilityLabel="No longer interested"
          ink="textPrimary"
          line="inputBorder"
          onPress={askToWithdraw}
        />
        <AnswerButton
          label="Still interested"
          ink={colors.white}
          fill={colors.hvRed}
          onPress={() => void settle(reaffirmInterestGroup)}
        />
      </Row>
    </Column>
  );
}

/** Such as "Mon, Jan 5 · 09:00–17:00 EST". */
function formatWindow(start: string, end: string | null, zone: string | null): string {
  // A missing end is replaced by the start, as formatClocks is given two instants here. The day
  // comes from the start alone, so a shift from 22:00 to 06:00 is dated by the evening it begins.
  const times = formatClocks([start, end ?? start], zone, '–');
  return `${formatDateShort(start, zone)} · ${times}`;
}
