/*
 * Draws a suggested open shift as a narrow card with its name, venue, time and interest so far,
 * over buttons to answer it. It sends nothing itself: each answer goes to `onPick`, and the caller
 * decides what becomes of the card.
 */
import type { SimilarOpenShift } from '@/api/marketplace/interest';
import type { ResponseState } from '@/api/marketplace/responses';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { ShiftInterestButtons } from '@/components/shifts/cards/ShiftInterestButtons';
import { countOf } from '@/lib/text/countOf';
import { formatClocks, formatDateShort } from '@/lib/time/time24';

/**
 * Fixed, because the cards stand side by side in a row that scrolls. Long names are cut to one
 * line instead of widening the card.
 */
export const RECOMMENDED_CARD_WIDTH = 260;

interface RecommendedShiftCardProps {
  shift: SimilarOpenShift;
  /**
   * Given apart from `shift`, whose own name may be null. The caller settles the fallback, and the
   * buttons use the same text as the heading.
   */
  eventName: string;
  venueName?: string;
  /**
   * A refusal arrives here directly as `not_interested`, without the question whether the provider
   * is unavailable at that time.
   */
  onPick: (state: ResponseState) => void;
  /**
   * Handed to the answer buttons alone. The look of the rest of the card doesn't change.
   */
  disabled?: boolean;
}

/** An open shift in a row of suggestions. */
export function RecommendedShiftCard({
  shift,
  eventName,
  venueName,
  onPick,
  disabled,
}: RecommendedShiftCardProps) {
  // Date and hours are both written in the event's zone, so they agree with each other wherever
  // the phone is. A count of 0 leaves out the line about interest, so nobody reads that no one
  // wants the shift.
  const { startDate, endDate, eventTimeZone: zone, interestedCount } = shift;
  return (
    <Card justify="between" style={{ width: RECOMMENDED_CARD_WIDTH }}>
      <Column gap="xs">
        <Text size="action" weight="bold" numberOfLines={1}>
          {eventName}
        </Text>
        {venueName && (
          <Text color="textQuiet" numberOfLines={1}>
            {venueName}
          </Text>
        )}
        <IconText icon="calendar-outline" weight="semiBold">
          {`${formatDateShort(startDate, zone)}, ${formatClocks([startDate, endDate], zone, '–')}`}
        </IconText>
        {interestedCount > 0 && (
          <Row gap="sm">
            <Icon name="people-outline" color="textQuiet" />
            <Text fill size="label" color="textSecondary">
              {`${countOf(interestedCount, 'person', 'people')} interested`}
            </Text>
          </Row>
        )}
      </Column>
      <ShiftInterestButtons
        compact
        disabled={disabled}
        shiftName={eventName}
        onPick={onPick}
        onRequestDecline={() => onPick('not_interested')}
      />
    </Card>
  );
}
