/*
 * Lets the user pick a week from a month's calendar or from shortcuts, and reports it only when
 * the button at the bottom is pressed. Two states work side by side: the selected week, always
 * held as its start, and the month on view. Paging through months or tapping a row changes just
 * one of them, while a shortcut changes both. Weeks are compared by the time of their start,
 * because each render makes new Date objects.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';

import type { DaySummary } from '@/api/timesheets/status';
import { formatDay } from '@/lib/time/days';
import { dateKeyInTz } from '@/lib/time/time24';
import { addDays, getMonthWeeks, getWeekStart } from '@/lib/time/week';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Chip } from '../basics/Chip';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { ReviewSheet, SheetButtons } from '../overlays/ReviewSheet';
import { APPROVED_COLOR, PENDING_COLOR } from './statusLooks';
import { Dot, weekTitle } from './WeekStrip';

interface WeekPickerSheetProps {
  visible: boolean;
  onClose: () => void;
  /** Called with the first moment of the week's Monday on this device. */
  onSelectWeek: (weekStart: Date) => void;
  /** The week with which the sheet opens the first time. */
  currentWeekStart: Date;
  daySummary: readonly DaySummary[];
}

/**
 * Monday comes first, as weeks start there. T and S occur twice, so the letters can't serve as
 * keys.
 */
const WEEKDAYS = ['M', 'T', 'W', 'T', 'F', 'S', 'S'];
/**
 * The position is the number of weeks to go back, so the order matters and a new entry belongs at
 * the end.
 */
const SHORTCUTS = ['This week', 'Last week', '2 weeks ago'];

/** A sheet to jump to any week. It keeps the shown month and the choice after it has closed. */
export function WeekPickerSheet(props: WeekPickerSheetProps) {
  const { visible, onClose, onSelectWeek, currentWeekStart, daySummary } = props;
  // The prop only seeds the two states. If the caller moves to another week later, neither of them
  // follows.
  const [selected, setSelected] = useState(currentWeekStart);
  const [month, setMonth] = useState(() => firstOfMonth(currentWeekStart));

  // For shortcuts, whose week may lie outside the month on view. Rows of the grid call setSelected
  // alone, so that the calendar doesn't jump under the user's finger.
  function choose(weekStart: Date) {
    setSelected(weekStart);
    setMonth(firstOfMonth(weekStart));
  }
  return (
    <ReviewSheet visible={visible} onClose={onClose} mostHeight="92%">
      <Text size="title" weight="bold" heading={1}>
        Jump to week
      </Text>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ gap: 12 }}>
        <MonthBar month={month} onChange={setMonth} />
        <MonthGrid month={month} selected={selected} daySummary={daySummary} onSelect={setSelected} />
        <Row gap="md" justify="center">
          <LegendItem color={PENDING_COLOR} label="Pending" />
          <LegendItem color={APPROVED_COLOR} label="Approved" />
        </Row>
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={{ gap: 8 }}>
          {SHORTCUTS.map((label, weeksAgo) => {
            // Worked out anew at each render, so the shortcuts stay right if a new week begins.
            // The last one goes back -7 * 2 = -14 days.
            const weekStart = getWeekStart(addDays(new Date(), -7 * weeksAgo));
            const isSelected = weekStart.getTime() === selected.getTime();
            return <Chip key={label} label={label} selected={isSelected} onPress={() => choose(weekStart)} />;
          })}
        </ScrollView>
      </ScrollView>
      <SheetButtons
        label="View selected week"
        onPress={() => {
          // The choice leaves the sheet only here. Cancelling calls onClose alone, and the
          // caller's week stays as it was.
          onSelectWeek(selected);
          onClose();
        }}
        onCancel={onClose}
      />
    </ReviewSheet>
  );
}

/**
 * Always gives day 1, since a later day could spill over: the 31st moved to a month of 30 days
 * would land in the month after it.
 */
function firstOfMonth(date: Date, monthsLater = 0): Date {
  // Date carries months over the year's end: December 2026 and 1 later is month 12 of 2026, which
  // is January 2027. Month -1 is December of the year before.
  return new Date(date.getFullYear(), date.getMonth() + monthsLater, 1);
}

function MonthBar({ month, onChange }: { month: Date; onChange: (month: Date) => void }) {
  return (
    <Row justify="between">
      <IconButton
        icon="chevron-back"
        label="Previous month"
        onPress={() => onChange(firstOfMonth(month, -1))}
      />
      <Text size="action" weight="semiBold" heading={2}>
        {formatDay(month, 'January 2026')}
      </Text>
      <IconButton
        icon="chevron-forward"
        label="Next month"
        onPress={() => onChange(firstOfMonth(month, 1))}
      />
    </Row>
  );
}

interface MonthGridProps {
  month: Date;
  selected: Date;
  daySummary: readonly DaySummary[];
  onSelect: (weekStart: Date) => void;
}

/**
 * Draws each week as one radio row, so a tap on any day selects the whole week.
 */
function MonthGrid({ month, selected, daySummary, onSelect }: MonthGridProps) {
  const today = dateKeyInTz(new Date());
  // The grid gives bare day numbers, which become dates of the month on view.
  const dateOf = (day: number) => new Date(month.getFullYear(), month.getMonth(), day);
  return (
    <Column gap={2}>
      <Row aria-hidden>
        {WEEKDAYS.map((letter, index) => (
          <Text key={index} fill size="caption" weight="semiBold" color="textQuiet" align="center">
            {letter}
          </Text>
        ))}
      </Row>
      {getMonthWeeks(month.getFullYear(), month.getMonth()).map((days) => {
        // Cells outside the month are null, so the week is found from the first real day. In April
        // 2026 that is Wednesday the 1st, whose week starts on Monday, March 30. The last row of
        // March gives the same start, so the week is marked in both months. A row without any day
        // would break this.
        const weekStart = getWeekStart(dateOf(days.find((day) => day !== null)!));
        const isSelected = weekStart.getTime() === selected.getTime();
        return (
          <Touchable
            key={weekStart.getTime()}
            accessibilityRole="radio"
            accessibilityLabel={weekTitle(weekStart)}
            aria-checked={isSelected}
            onPress={() => onSelect(weekStart)}
          >
            <Row
              radius="sm"
              background={isSelected ? tint(colors.hvRed, '33') : undefined}
              border={isSelected ? colors.hvRed : '#00000000'}
            >
              {days.map((day, index) => {
                // An empty cell gets null, which never equals today's key, so it isn't marked as
                // today.
                const key = day ? dateKeyInTz(dateOf(day)) : null;
                return (
                  <DayCell
                    key={index}
                    day={day}
                    isToday={key === today}
                    summary={daySummary.find(({ date }) => date === key)}
                  />
                );
              })}
            </Row>
          </Touchable>
        );
      })}
    </Column>
  );
}

interface DayCellProps {
  day: number | null;
  isToday: boolean;
  summary: DaySummary | undefined;
}

/**
 * Shows at most one dot of each colour, whatever the counts are. The border is drawn for each day
 * and is merely transparent when it isn't today.
 */
function DayCell({ day, isToday, summary }: DayCellProps) {
  return (
    <Column
      fill
      align="center"
      padY="xs"
      radius="sm"
      background={isToday ? '#232327' : undefined}
      border={isToday ? colors.hvRed : '#00000000'}
      style={{ minHeight: 42 }}
    >
      <Text weight={isToday ? 'bold' : 'regular'} color={isToday ? 'textPrimary' : 'textSecondary'}>
        {day}
      </Text>
      <Row gap={2}>
        {summary && summary.pending > 0 && <Dot color={PENDING_COLOR} />}
        {summary && summary.approved > 0 && <Dot color={APPROVED_COLOR} />}
      </Row>
    </Column>
  );
}

const LegendItem = ({ color, label }: { color: string; label: string }) => (
  <Row gap={6}>
    <Dot color={color} />
    <Text size="caption" color="textQuiet">
      {label}
    </Text>
  </Row>
);
