import { memo, useEffect, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';

import { dateForKey } from '@/api/events/days';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { SHOWS_SCROLL_BAR } from '@/components/lists/scrollBar';
import { countOf } from '@/lib/text/countOf';
import { formatDay } from '@/lib/time/days';
import { whileSeen } from '@/lib/whileSeen';
import { useAppSettings } from '@/theme/AppSettings';
import { colors, radii, spacing } from '@/theme/tokens';

import type { StaffedDay } from './useEventAdminData';

interface EventDateScrollerProps {
  days: readonly StaffedDay[];
  selected: string;
  today: string;
  onSelect: (day: string) => void;
}

const WIDTH = 64;
const GAP = 4;

/** The days on which an event has shifts, to go from one to the other. */
export function EventDateScroller({ days, selected, today, onSelect }: EventDateScrollerProps) {
  const row = useRef<ScrollView>(null);
  const [width, setWidth] = useState(0);
  const place = days.findIndex(({ date }) => date === selected);
  useEffect(() => {
    if (place < 0 || width === 0) return;
    const middle = place * (WIDTH + GAP) + WIDTH / 2;
    row.current?.scrollTo({ x: Math.max(0, middle - width / 2), animated: true });
  }, [place, width]);

  const [only] = days;
  if (!only) return null;
  if (days.length === 1) return <OnlyDay day={only} />;
  const showsMonths = only.date.slice(0, 7) !== days.at(-1)!.date.slice(0, 7);
  return (
    <Column background="background" style={{ marginHorizontal: -spacing.md }}>
      <ScrollView
        ref={row}
        horizontal
        showsHorizontalScrollIndicator={SHOWS_SCROLL_BAR}
        onLayout={whileSeen((layout) => setWidth(layout.width))}
        contentContainerStyle={{ gap: GAP, paddingHorizontal: spacing.md, paddingVertical: spacing.sm }}
      >
        {days.map((day) => (
          <Pill
            key={day.date}
            of={day}
            showsMonth={showsMonths}
            isSelected={day.date === selected}
            isToday={day.date === today}
            onSelect={onSelect}
          />
        ))}
      </ScrollView>
    </Column>
  );
}

function OnlyDay({ day }: { day: StaffedDay }) {
  const { weekday, dayNum } = buildPillData(day, false);
  return (
    <Column background="background" padY="sm">
      <Row gap={12}>
        <Text weight="bold">{`${weekday} · ${dayNum}`}</Text>
        <Text color="textSecondary">{countOf(day.shiftCount, 'shift')}</Text>
      </Row>
      {day.isOutsideRange && (
        <Text size="note" weight="semiBold" color="alert">
          ⚠ Outside event range
        </Text>
      )}
    </Column>
  );
}

/** The texts on a day's pill. */
export function buildPillData(day: StaffedDay, showsMonth: boolean) {
  const [weekday = '', date = ''] = formatDay(dateForKey(day.date), 'Mon, Jan 5', 'UTC').split(', ');
  const [month = '', dayNum = ''] = date.split(' ');
  return {
    ...day,
    weekday: weekday.toUpperCase(),
    monthAbbr: showsMonth ? month.toUpperCase() : null,
    dayNum,
  };
}

interface PillProps extends Pick<EventDateScrollerProps, 'onSelect'> {
  of: StaffedDay;
  showsMonth: boolean;
  isSelected: boolean;
  isToday: boolean;
}

const Pill = memo(function Pill({ of, showsMonth, isSelected, isToday, onSelect }: PillProps) {
  const day = buildPillData(of, showsMonth);
  const isDark = useAppSettings().themeMode === 'dark';
  const ground = useColor(isSelected ? colors.hvRed : isDark ? 'card' : 'background');
  const line = useColor(day.isOutsideRange ? 'alert' : isSelected || isToday ? colors.hvRed : 'cardBorder');
  const ink = (usual: ColorValue) => (isSelected ? colors.white : usual);
  const mark = ink('alert');
  return (
    <Touchable
      aria-selected={isSelected}
      accessibilityLabel={spokenDay(day)}
      onPress={() => onSelect(day.date)}
      style={{
        width: WIDTH,
        borderRadius: radii.md,
        borderWidth: day.isOutsideRange || isToday ? 1.5 : 1,
        borderColor: line,
        backgroundColor: ground,
        paddingVertical: 6,
      }}
    >
      <Column align="center">
        <Text size="caption" weight="semiBold" color={ink('textSecondary')} maxFontSizeMultiplier={1.3}>
          {day.weekday}
        </Text>
        {day.monthAbbr && (
          <Text size="tiny" color={ink('textSecondary')} maxFontSizeMultiplier={1.3}>
            {day.monthAbbr}
          </Text>
        )}
        <Text
          size="title"
          weight="bold"
          color={ink(day.shiftCount > 0 ? 'textPrimary' : 'textQuiet')}
          maxFontSizeMultiplier={1.3}
        >
          {day.dayNum}
        </Text>
        <Row gap={3}>
          <Text size="caption" weight="medium" color={ink('textSecondary')} maxFontSizeMultiplier={1.3}>
            {day.shiftCount}
          </Text>
          {day.openCount > 0 && <Icon name="ellipse" size={7} color={mark} />}
          {day.bidCount > 0 && <Icon name="people" size={12} color={mark} />}
        </Row>
      </Column>
      {day.isOutsideRange && (
        <View style={{ position: 'absolute', top: 2, right: 3 }}>
          <Icon name="warning" size={12} color={mark} />
        </View>
      )}
    </Touchable>
  );
});

function spokenDay({
  weekday,
  dayNum,
  shiftCount,
  bidCount,
  isOutsideRange,
}: ReturnType<typeof buildPillData>): string {
  return [
    `${weekday} ${dayNum}`,
    countOf(shiftCount, 'shift'),
    bidCount > 0 && countOf(bidCount, 'pending bid'),
    isOutsideRange && 'outside event range',
  ]
    .filter(Boolean)
    .join(', ');
}
