/*
 * Shows a shift as a small chip with an icon, the event's name and a time, and opens the event
 * page when tapped. chipFacts holds the shift against the server's time and gives the minutes in
 * startsIn and late. stateOf turns these and the status into the icon and its colour, and the text
 * reads the same facts, so both change together.
 */
import { useNavigation } from '@react-navigation/native';

import type { Shift } from '@/api/shifts/shift';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { useIsTight } from '@/components/basics/useTextRoom';
import { formatTime24 } from '@/lib/time/time24';
import { useServerNow } from '@/contexts/data/useServerNow';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { chipFacts, type ChipFacts } from '../shifts/shiftList';

/** The shift, one tap away while its card is out of sight. */
export function CollapsedShiftChip({ shift }: { shift: Shift }) {
  const { navigate } = useNavigation();
  // Each fact is null when it doesn't apply, and is compared with null so that 0 minutes would
  // still show. If both were set, the text would give startsIn and leave out late.
  const facts = chipFacts(shift, useServerNow());
  const { icon, color } = stateOf(shift, facts);
  // The icon takes the colour as it is, but tint works on the resolved one.
  const fill = useColor(color);
  // In tight room both icons go, which leaves the width to the text.
  const isTight = useIsTight();
  const { shiftId, eventName, timeZone, eta, enrouteTime, startDate, status } = shift;
  // Somebody on the way shows the ETA, as in 'ETA 14:05', or without one the enrouteTime, and
  // failing that the start. For other statuses it is the start, even if an eta is set.
  const time =
    status === 'in_route' && eta
      ? `ETA ${formatTime24(eta, timeZone)}`
      : formatTime24((status === 'in_route' && enrouteTime) || startDate, timeZone);
  return (
    <Touchable onPress={() => navigate('EventPage', { shiftId, shift })}>
      <Row gap="xs" padX="sm" background="surface" border style={{ minHeight: 48, borderRadius: 24 }}>
        {!isTight && (
          <Disc size={24} background={tint(fill, '33')}>
            <Icon name={icon} size={16} color={color} />
          </Disc>
        )}
        <Column fill>
          <Text size="label" weight="bold" numberOfLines={1} maxFontSizeMultiplier={1.3}>
            {eventName}
          </Text>
          <Text size="caption" color="textSecondary" numberOfLines={1} maxFontSizeMultiplier={1.3}>
            <Text
              size="caption"
              color={facts.late !== null && status === 'not_checked_in' ? 'error' : 'textSecondary'}
            >
              {time}
            </Text>
            {facts.startsIn !== null ? (
              <Text size="caption" color="alert">{` • Starts in ${facts.startsIn}m`}</Text>
            ) : (
              facts.late !== null && <Text size="caption" color="error">{` • Late ${facts.late}m`}</Text>
            )}
          </Text>
        </Column>
        {!isTight && <Icon name="chevron-forward" size={16} color="textQuiet" />}
      </Row>
    </Touchable>
  );
}

/**
 * The order of the checks decides. A shift in route that starts in 10 minutes gets the walking
 * icon and not the clock, and being late only turns that icon's colour to 'error'. isActive counts
 * only when the shift is neither in route, nor about to start, nor late.
 */
function stateOf({ status, isActive }: Shift, facts: ChipFacts): { icon: IconName; color: ColorValue } {
  const isLate = facts.late !== null;
  if (status === 'in_route') return { icon: 'walk', color: isLate ? 'error' : colors.hvBlue };
  if (facts.startsIn !== null) return { icon: 'time', color: 'alert' };
  if (isLate) return { icon: 'alert-circle', color: colors.hvRed };
  return isActive
    ? { icon: 'ellipse', color: colors.hvRed }
    : { icon: 'ellipse-outline', color: 'textMuted' };
}
