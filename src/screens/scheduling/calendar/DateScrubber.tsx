/*
 * Shows the chosen day with its distance from today, and offers the ways to change it. It keeps no
 * state: each press only calls back, and the caller passes the new date in. The distance and the
 * button for today both depend on the server's time, read in the phone's calendar.
 */
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useServerNow } from '@/contexts/data/useServerNow';
import { formatDayLocally } from '@/lib/time/days';
import { tint } from '@/theme/tint';
import { colors, radii, spacing } from '@/theme/tokens';

import { daysBetween, distanceLabel } from './days';

interface DateScrubberProps {
  /**
   * Only its calendar day matters here; a time of day is ignored.
   */
  date: Date;
  onPrev: () => void;
  onNext: () => void;
  onPickDate: () => void;
  onJumpToday: () => void;
}

/** Steps from day to day, jumps to any day, or goes back to today. */
export function DateScrubber({ date, onPrev, onNext, onPickDate, onJumpToday }: DateScrubberProps) {
  const today = new Date(useServerNow());
  // Null for a day of this year that is a week or more away. A blank is shown in its place, so
  // that the line keeps its height and the buttons below don't jump.
  const distance = distanceLabel(date, today);
  // Compares calendar days and not times: midnight today and 15:20 today are 0 days apart. On
  // today the button stays where it is, but loses its tint and can't be pressed.
  const isToday = daysBetween(today, date) === 0;
  return (
    <Column gap="sm" align="center">
      <Row gap="sm" justify="between" style={{ alignSelf: 'stretch' }}>
        <IconButton icon="chevron-back" label="Previous day" onPress={onPrev} />
        <Touchable accessibilityLabel="Pick a date" onPress={onPickDate} style={{ flex: 1 }}>
          <Column center>
            <Row gap="xs">
              <Text size="heading" weight="bold">
                {formatDayLocally(date, 'Mon, Jan 5')}
              </Text>
              <Icon name="chevron-down" size={18} color="iconSecondary" />
            </Row>
            <Text size="label" color="textSecondary">
              {distance ?? ' '}
            </Text>
          </Column>
        </Touchable>
        <IconButton icon="chevron-forward" label="Next day" onPress={onNext} />
      </Row>
      <Touchable
        accessibilityLabel="Jump to today"
        disabled={isToday}
        disabledOpacity={1}
        onPress={onJumpToday}
        style={{
          paddingHorizontal: spacing.md,
          borderRadius: radii.lg,
          backgroundColor: isToday ? undefined : tint(colors.hvRed, '22'),
        }}
      >
        <Text size="label" weight="semiBold" color={isToday ? 'textQuiet' : colors.hvRed}>
          Jump to today
        </Text>
      </Touchable>
    </Column>
  );
}
