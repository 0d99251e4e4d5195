/*
 * Lists the facts of a shift as rows of label and value, with the date and time told in the
 * shift's time zone.
 */
import type { UnconfirmedShift } from '@/api/texting/shiftConfirmation';
import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { formatDay } from '@/lib/time/days';
import { formatTime24WithTz } from '@/lib/time/time24';

/** The shift that a provider is asked to confirm. */
export function ShiftFacts({ shift }: { shift: UnconfirmedShift }) {
  const { eventName, venueName, shiftType, startDate, timeZone } = shift;
  // Facts without a value are filtered out, so a shift with no venue has no empty row. The labels
  // also serve as keys and must stay distinct.
  const facts = [
    ['Event', eventName],
    ['Venue', venueName],
    ['Date', formatDay(startDate, 'Mon, Jan 5, 2026', timeZone)],
    ['Time', formatTime24WithTz(startDate, timeZone)],
    ['Type', shiftType],
  ].filter(([, value]) => value);
  return (
    <Card>
      {facts.map(([label, value]) => (
        <Row key={label} gap="md" justify="between" align="start">
          <Text color="textSecondary">{label}</Text>
          <Text shrink weight="medium" align="right">
            {value}
          </Text>
        </Row>
      ))}
    </Card>
  );
}
