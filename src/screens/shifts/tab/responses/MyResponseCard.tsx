/*
 * Draws one answer to a shift as a card that can be pressed: event, venue, time, and badges for
 * the answer, its outcome and the number of openings. Labels and colors come from the tables in
 * `looks`, the age of the last change from `formatRelative`, and `whenOf` writes the line with the
 * day and hours.
 */
import { responseOutcome, type ShiftResponse } from '@/api/marketplace/responses';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { formatClocks, formatDateShort } from '@/lib/time/time24';
import { useNow } from '@/lib/time/useNow';
import { spacing } from '@/theme/tokens';

import { OUTCOMES, STATES } from './looks';
import { formatRelative } from './story';

export function MyResponseCard({ row, onPress }: { row: ShiftResponse; onPress: () => void }) {
  const { state, updatedAt, eventName, venueName, poolSize } = row;
  const now = useNow();
  // Decides the second badge, and whether the card adds that the response is only kept for the
  // record.
  const outcome = responseOutcome(row);
  // The label is split off because the badge shows it with the age added, as in "Interested · 3d
  // ago".
  const { label, ...looks } = STATES[state];
  return (
    <TouchableCard onPress={onPress} style={{ gap: spacing.sm }}>
      <Text size="heading" weight="bold" numberOfLines={1}>
        {eventName ?? 'Shift'}
      </Text>
      {venueName && (
        <Text color="textQuiet" numberOfLines={1}>
          {venueName}
        </Text>
      )}
      <IconText icon="calendar-outline" size="action" weight="semiBold">
        {whenOf(row)}
      </IconText>
      <Row wrap gap="sm">
        <Badge {...looks} label={`${label} · ${formatRelative(updatedAt, now)}`} />
        <Badge {...OUTCOMES[outcome]} />
        {poolSize > 1 && <Badge icon="copy-outline" label={`${poolSize} openings`} tone="textSecondary" />}
      </Row>
      {outcome !== 'waiting' && (
        <Text size="label" color="textQuiet" style={{ fontStyle: 'italic' }}>
          Your response is kept for the record.
        </Text>
      )}
    </TouchableCard>
  );
}

/** Sat, Jun 14 · 09:00–17:00 EDT */
function whenOf({ startDate, endDate, eventTimeZone: zone }: ShiftResponse): string {
  // The day needs only a start and the hours need both ends, so a missing end still leaves the
  // day. Both are told in the event's time zone.
  if (!startDate) return 'Date unknown';
  const day = formatDateShort(startDate, zone);
  if (!endDate) return day;
  return `${day} · ${formatClocks([startDate, endDate], zone, '–')}`;
}
