/*
 * Draws the seven days of one week, with dots for pending and approved timesheets, under a bar
 * with the week's title and arrows. It keeps no week of its own: the arrows and the title only
 * call the caller's handlers, and the new week comes back as a prop. Days are matched to their
 * summaries and to today by date key, not by time. The title and the dot are shared with the sheet
 * that picks a week.
 */
import { ScrollView, View } from 'react-native';

import type { DaySummary } from '@/api/timesheets/status';
import { formatDay } from '@/lib/time/days';
import { dateKeyInTz, formatDateShort } from '@/lib/time/time24';
import { addDays, getIsoWeekNumber } from '@/lib/time/week';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { APPROVED_COLOR, PENDING_COLOR } from './statusLooks';
import { useIsTight } from '../basics/useTextRoom';

interface WeekStripProps {
  /** The first moment of the week's Monday on this device. */
  weekStart: Date;
  daySummary: readonly DaySummary[];
  isCurrentWeek: boolean;
  /**
   * Disables only the arrow to the next week; the one to the previous week always works.
   */
  canGoNext: boolean;
  onPrevWeek: () => void;
  onNextWeek: () => void;
  /**
   * Called by both the title and the text button between the arrows.
   */
  onWeekTitlePress: () => void;
}

/** The shown week with what each of its days holds, and the way to other weeks. */
export function WeekStrip({ weekStart, daySummary, ...navigation }: WeekStripProps) {
  // Each day is counted from the week's start, so index 0 is Monday and index 6 is Sunday.
  const days = Array.from({ length: 7 }, (_, index) => addDays(weekStart, index));
  const today = dateKeyInTz(new Date());
  // Marks today, or Monday if today isn't in this week. Exactly one day is marked.
  const marked = days.find((day) => dateKeyInTz(day) === today) ?? days[0];
  return (
    <Column gap="sm">
      <WeekBar weekStart={weekStart} {...navigation} />
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={{ flexGrow: 1 }}>
        {days.map((day) => {
          const key = dateKeyInTz(day);
          // A day without a summary gives undefined, which spreads to no props, and DayCell then
          // falls back to 0 for both counts.
          const summary = daySummary.find(({ date }) => date === key);
          return <DayCell key={key} day={day} isMarked={day === marked} {...summary} />;
        })}
      </ScrollView>
    </Column>
  );
}

type WeekBarProps = Omit<WeekStripProps, 'daySummary'>;

function WeekBar({ weekStart, isCurrentWeek, canGoNext, ...actions }: WeekBarProps) {
  return (
    <Row wrap justify="between">
      <Touchable onPress={actions.onWeekTitlePress} style={{ flexShrink: 1 }}>
        <Text size="heading" weight="bold" heading={2}>
          {weekTitle(weekStart)}
        </Text>
        <Text size="caption" color="textQuiet">
          {`Week ${getIsoWeekNumber(weekStart)} · ${weekStart.getFullYear()}`}
        </Text>
      </Touchable>
      <Row style={{ marginLeft: 'auto' }}>
        <IconButton icon="chevron-back" label="Previous week" onPress={actions.onPrevWeek} />
        <TextButton
          accessibilityLabel="Open week picker"
          label={isCurrentWeek ? 'This week' : 'Past week'}
          size="label"
          color={isCurrentWeek ? colors.hvRed : 'textQuiet'}
          onPress={actions.onWeekTitlePress}
        />
        <IconButton
          icon="chevron-forward"
          label="Next week"
          disabled={!canGoNext}
          onPress={actions.onNextWeek}
        />
      </Row>
    </Row>
  );
}

/** Such as "Mar 3 – 9" or "Mar 31 – Apr 6". */
export function weekTitle(monday: Date): string {
  // The title is built from the first and the last day, so the argument has to be a Monday.
  const sunday = addDays(monday, 6);
  // Comparing months alone is enough, as the two days are only 6 days apart. Within one month the
  // second name is left out.
  const isOneMonth = monday.getMonth() === sunday.getMonth();
  return `${monthDay(monday)} – ${isOneMonth ? sunday.getDate() : monthDay(sunday)}`;
}

const monthDay = (date: Date) => formatDay(date, 'Jan 5');

/**
 * These caps keep the dots within a narrow cell: 5 pending and 1 approved give 3 + 1 = 4 dots, and
 * no day has more than 5.
 */
const MAX_PENDING_DOTS = 3;
const MAX_APPROVED_DOTS = 2;

interface DayCellProps {
  day: Date;
  isMarked: boolean;
  pending?: number;
  approved?: number;
}

/**
 * One day as a single element for screen readers. They hear the full counts, even where the dots
 * are capped.
 */
function DayCell({ day, isMarked, pending = 0, approved = 0 }: DayCellProps) {
  const faint = useColor('textMuted');
  // Where text has little room, the day's name shrinks to its first letter.
  const letters = useIsTight() ? 1 : 3;
  // Pending dots always come before approved ones. If both counts are 0 the list is empty, and a
  // single faint dot is drawn in its place, so the row never collapses.
  const dots = [
    ...Array<string>(Math.min(pending, MAX_PENDING_DOTS)).fill(PENDING_COLOR),
    ...Array<string>(Math.min(approved, MAX_APPROVED_DOTS)).fill(tint(APPROVED_COLOR, 'B3')),
  ];
  return (
    <Column
      accessible
      accessibilityLabel={`${formatDateShort(day)}: ${pending} pending, ${approved} approved`}
      align="center"
      gap="xs"
      padX={2}
      padY="sm"
      radius="md"
      background={isMarked ? 'surface' : undefined}
      border={isMarked ? colors.hvRed : '#00000000'}
      style={{ flexGrow: 1, minWidth: 40 }}
    >
      <Text size="tiny" weight="semiBold" color="textQuiet" capitals>
        {formatDateShort(day).slice(0, letters)}
      </Text>
      <Text weight="bold" color={isMarked ? 'textPrimary' : 'textSecondary'}>
        {day.getDate()}
      </Text>
      <Row gap={2}>
        {dots.length > 0 ? (
          dots.map((color, index) => <Dot key={index} color={color} />)
        ) : (
          <Dot color={tint(faint, '66')} />
        )}
      </Row>
    </Column>
  );
}

/**
 * The radius is half the side, which makes the square a circle.
 */
export function Dot({ color }: { color: string }) {
  return <View style={{ width: 6, height: 6, borderRadius: 3, backgroundColor: color }} />;
}
