/*
 * Draws a small bar chart of timesheet counts by weekday, with the total above it. Bars are scaled
 * against the largest count in the data, so their heights compare days within this chart only.
 * Each `dayOfWeek` must run from 0 for Sunday to 6 for Saturday, because it indexes the letters
 * and names and is compared with `getDay()`.
 */
import { View } from 'react-native';

import type { WeekdayCount } from '@/api/timesheets/queries';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useInk } from '@/components/basics/useColor';
import { colors } from '@/theme/tokens';

const TRACK_HEIGHT = 26;
const LETTERS = ['S', 'M', 'T', 'W', 'T', 'F', 'S'];
const DAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** How many timesheets a provider has for each day of a week. Today's weekday stands out. */
export function MiniChart({ data }: { data: readonly WeekdayCount[] }) {
  const plain = useInk('iconMuted', 'icon');
  // The weekday in the device's time zone, not in that of an event.
  const today = new Date().getDay();
  const total = data.reduce((sum, { count }) => sum + count, 0);
  // The 1 gives empty data a usable maximum, since `Math.max()` without arguments is -Infinity.
  const largest = Math.max(1, ...data.map(({ count }) => count));
  return (
    <Card>
      <SectionTitle
        title="Entries this week"
        action={<Text size="caption" weight="semiBold">{`${total} entries`}</Text>}
      />
      <Row>
        {data.map(({ dayOfWeek, count }) => {
          const isToday = dayOfWeek === today;
          return (
            <Column
              key={dayOfWeek}
              fill
              accessible
              accessibilityLabel={`${DAYS[dayOfWeek]}: ${count}`}
              align="center"
              gap="xs"
            >
              <Column justify="end" style={{ height: TRACK_HEIGHT }}>
                <View
                  style={{
                    width: 14,
                    height: barHeight(count, largest),
                    borderRadius: 2,
                    backgroundColor: isToday ? colors.hvRed : plain,
                  }}
                />
              </Column>
              <Text size="tiny" weight="semiBold" color={isToday ? colors.hvRed : 'textQuiet'}>
                {LETTERS[dayOfWeek]}
              </Text>
            </Column>
          );
        })}
      </Row>
    </Card>
  );
}

/**
 * Scales a count to at most 22 points, which fits the track of 26. With a largest count of 8, a
 * count of 4 gives 11. With a largest of 20, a count of 1 would round to 1, so it is raised to 4
 * and stays distinct from the stub of 2 that marks a day without entries.
 */
export function barHeight(count: number, largest: number): number {
  return count > 0 ? Math.max(4, Math.round((count / largest) * 22)) : 2;
}
