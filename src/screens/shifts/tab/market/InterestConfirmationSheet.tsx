/*
 * Confirms to the provider that they are in the pool for a shift, then suggests similar open
 * shifts that can be answered on the spot. The sheet follows `source`: a shift fills it, and null
 * means there is none to show. `Recommended` loads the suggestions for that shift, and an answer
 * takes its card out of the loaded list while the answer is sent.
 */
import { setShiftInterest, type SimilarOpenShift } from '@/api/marketplace/interest';
import type { OpenShift } from '@/api/marketplace/openShifts';
import { similarShifts } from '@/api/marketplace/reads';
import type { ResponseState } from '@/api/marketplace/responses';
import { Button } from '@/components/basics/Button';
import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { IconDisc } from '@/components/basics/IconDisc';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Strip } from '@/components/lists/Strip';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { attempt } from '@/services/attempt';
import { colors, spacing } from '@/theme/tokens';

import { RecommendedShiftCard } from './RecommendedShiftCard';
import { SheetTitle } from './SheetTitle';
import { useSheetStop } from './useSheetStop';

/**
 * The name is for the text and the id is for the keys. `similarShifts` gets the same pair, so a
 * caller needs no more than these two fields.
 */
type AnsweredShift = Pick<OpenShift, 'shiftUuid' | 'eventName'>;

interface InterestConfirmationSheetProps {
  /** The open shift that the provider has just asked for. */
  source: AnsweredShift | null;
  /**
   * Called by the close button, by "Done" and by the sheet itself. The caller is expected to set
   * `source` to null in response.
   */
  onClose: () => void;
}

/** Says that the provider is among the bidders, and offers what else is open. */
export function InterestConfirmationSheet({ source, onClose }: InterestConfirmationSheetProps) {
  return (
    <DraggableSheet
      source={source}
      keyOf={({ shiftUuid }) => shiftUuid}
      stops={useSheetStop(65, 590)}
      onClose={onClose}
    >
      {(shift) => (
        <>
          <SheetTitle
            title="Marked Interested"
            left={<IconDisc icon="checkmark" color="success" size={44} />}
            onClose={onClose}
          />
          <Text>
            {"You're in the pool for "}
            <Text weight="bold">{shift.eventName}</Text>
            {". Scheduling will assign from interested staff. We'll notify you either way."}
          </Text>
          <Divider inset={0} />
          <Recommended key={shift.shiftUuid} source={shift} />
          <Button kind="secondary" label="Done" onPress={onClose} />
        </>
      )}
    </DraggableSheet>
  );
}

/**
 * Its parent keys it by `shiftUuid`, so a confirmation for another shift mounts it anew and no
 * state carries over from the earlier suggestions.
 */
function Recommended({ source }: { source: AnsweredShift }) {
  // The one read goes to both `useLoaded` and `showAtOnce`. They must name the same data, or an
  // answered card would be removed from a list that isn't on screen.
  const read = similarShifts(source);
  // Data that is undefined and data that is empty mean different things here: undefined without a
  // failure shows the spinner, and an empty array shows the text that nothing similar is open. If
  // a refresh fails while earlier data is still held, the retry button and the cards appear
  // together.
  const { data: shifts, failed, refresh, isRefreshing } = useLoaded(read);

  // Drops the answered shift from what is shown and sends the answer with the shift's times. From
  // shifts a, b and c, answering b leaves a and c. Answering the last one leaves an empty array,
  // which brings up the text for no similar shifts. A failure is reported under the title
  // "Couldn't save".
  const pick = ({ shiftId, startDate, endDate }: SimilarOpenShift, state: ResponseState) =>
    attempt(
      () =>
        showAtOnce(
          read,
          (shown) => shown.filter((shift) => shift.shiftId !== shiftId),
          () => setShiftInterest({ shiftId, startDate, endDate, state }),
        ),
      { failureTitle: "Couldn't save" },
    );

  return (
    <Column gap="sm">
      <SectionTitle title="Recommended for you" />
      <Text color="textSecondary">
        {failed
          ? "Similar shifts didn't load."
          : shifts?.length === 0
            ? 'No similar shifts open right now. Check Open Shifts later for more.'
            : 'Other shifts worth being in the pool for.'}
      </Text>
      {failed ? (
        <Button kind="plain" icon="refresh" label="Try again" busy={isRefreshing} onPress={refresh} />
      ) : (
        !shifts && <Spinner label="Loading" color={colors.hvRed} style={{ padding: spacing.lg }} />
      )}
      {shifts && shifts.length > 0 && (
        <Strip contentContainerStyle={{ paddingVertical: spacing.xs }}>
          <Row align="stretch" gap={12}>
            {shifts.map((shift) => (
              <RecommendedShiftCard
                key={shift.shiftId}
                shift={shift}
                eventName={shift.eventName ?? 'Open Shift'}
                venueName={shift.venueName ?? undefined}
                onPick={(state) => void pick(shift, state)}
              />
            ))}
          </Row>
        </Strip>
      )}
    </Column>
  );
}
