/*
 * Draws a tappable strip for the shift it is given and opens that shift's event page. The shift
 * and the server's time go through isCheckoutDue, and its one answer sets the band's colour, the
 * band's label and the spoken label, so the three can't disagree. The second line of text comes
 * from endsLine.
 */
import { useNavigation } from '@react-navigation/native';

import type { Shift } from '@/api/shifts/shift';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { formatEventClock } from '@/lib/time/eventTime';
import { dayOfLateEnd } from '@/lib/time/time24';
import { useServerNow } from '@/contexts/data/useServerNow';

import { BandCard } from '../cards/BandCard';
import { isCheckoutDue } from './rules';

/** Text in the strip grows less than elsewhere: the strip stays over the page, which needs the room. */
const MAX_GROWTH = 1.3;

/** Names the event where somebody works, and reminds them to check out. Leads to its page. */
export function EventStrip({ shift }: { shift: Shift }) {
  const { navigate } = useNavigation();
  // Needs the status 'checked_in' and turns true 15 minutes before the end: for an end at 18:00
  // that is 17:45. It stays true after 18:00.
  const isDue = isCheckoutDue(shift, useServerNow());
  const { shiftId, eventName } = shift;
  // Stays on screen when checkout is due, while the spoken label then puts the reminder in its
  // place.
  const ends = endsLine(shift);
  const isTextLarge = useIsTextLarge();
  return (
    <Touchable
      accessibilityLabel={`Current event: ${eventName}. ${isDue ? 'Time to check out.' : ends}`}
      onPress={() => navigate('EventPage', { shiftId, shift })}
    >
      <BandCard
        color={isDue ? 'alert' : 'success'}
        label={isDue ? 'Time to check out' : 'Current event'}
        maxFontSizeMultiplier={MAX_GROWTH}
      >
        <Row gap="sm" padX="md" padY="sm">
          <Column fill>
            <Text weight="bold" numberOfLines={isTextLarge ? 2 : 1} maxFontSizeMultiplier={MAX_GROWTH}>
              {eventName}
            </Text>
            <Text size="label" color="textSecondary" numberOfLines={1} maxFontSizeMultiplier={MAX_GROWTH}>
              {ends}
            </Text>
          </Column>
          <Icon name="chevron-forward" color="textQuiet" />
        </Row>
      </BandCard>
    </Touchable>
  );
}

/**
 * An empty endDate is returned as it is, so the line stays blank. Otherwise the day, if there is
 * one, goes before the clock with a comma: 'ends Sat, ' and then the time.
 */
function endsLine({ startDate, endDate, timeZone }: Shift): string {
  const day = dayOfLateEnd(startDate, endDate, timeZone);
  return endDate && `ends ${day && `${day}, `}${formatEventClock(endDate, timeZone)}`;
}
