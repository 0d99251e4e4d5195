/*
 * Draws a requester's hours, shift count and rest as a row of small figures, with at most one line
 * of warning below. The same checks that pick the warning also color the figures. Only one rest
 * figure can show: the rest before the shift or, where that is null, the time until the next one.
 */
import type { RequesterStats } from '@/api/scheduling/requests/workload';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';

import { TOO_MUCH_HOURS } from '../pool/BidderChip';
import { Caption } from './Caption';

const MIN_REST_HOURS = 8;

/** How much the requester works around the shift, and whether that is too much. */
export function RequesterFigures({ stats }: { stats: RequesterStats }) {
  const { weeklyTotalHours, weeklyShiftCount, downtimeBeforeHours, downtimeAfterHours } = stats;
  const isTooMuch = weeklyTotalHours > TOO_MUCH_HOURS;
  // Null means there is nothing to judge and doesn't count as short. The exact value is compared,
  // not the rounded one: 7.8 hours is short although its figure reads "8h", while 8 is enough.
  const isShort = (rest: number | null) => rest !== null && rest < MIN_REST_HOURS;
  // Too many hours go before short rest, and the result is false when neither applies. A short
  // time until the next shift colors its figure but adds no text. The texts spell out the limits,
  // so they have to change along with the constants.
  const warning = isTooMuch
    ? 'Over 40h this week'
    : isShort(downtimeBeforeHours) && 'Less than 8h rest since last shift';
  return (
    <Column gap="sm">
      <Caption>REQUESTER STATS</Caption>
      <Row wrap style={{ columnGap: 20, rowGap: 8 }}>
        <Figure
          icon="time-outline"
          value={`${Math.round(weeklyTotalHours)}h`}
          label="this week"
          alarm={isTooMuch && 'alert'}
        />
        <Figure
          icon="calendar-outline"
          value={String(weeklyShiftCount)}
          label={weeklyShiftCount === 1 ? 'shift' : 'shifts'}
        />
        {downtimeBeforeHours !== null ? (
          <Figure
            icon="moon-outline"
            value={`${Math.round(downtimeBeforeHours)}h`}
            label="rest"
            alarm={isShort(downtimeBeforeHours) && 'destructive'}
          />
        ) : (
          downtimeAfterHours !== null && (
            <Figure
              icon="arrow-forward"
              value={`${Math.round(downtimeAfterHours)}h`}
              label="till next"
              alarm={isShort(downtimeAfterHours) && 'destructive'}
            />
          )
        )}
      </Row>
      {warning && (
        <IconText icon="warning" size="label" weight="semiBold" color="alert">
          {warning}
        </IconText>
      )}
    </Column>
  );
}

interface FigureProps {
  icon: IconName;
  value: string;
  label: string;
  /** The color of a figure that a scheduler should think about. */
  alarm?: ColorValue | false;
}

function Figure({ icon, value, label, alarm }: FigureProps) {
  // Without an alarm, whether false or left out, the icon and the value fall back to their usual
  // colors.
  return (
    <Row gap={6}>
      <Icon name={icon} size={18} color={alarm || 'success'} />
      <Text weight="bold" color={alarm || 'textPrimary'}>
        {value}
      </Text>
      <Text size="note" color="textQuiet">
        {label}
      </Text>
    </Row>
  );
}
