/*
 * Shows a month as a grid of days and hands back the chosen one on confirmation. The candidate day
 * and the month in view are separate state, so turning the months leaves the candidate alone.
 * Tapping a day changes only the candidate, and `onSelect` waits for the confirm button. Tapping
 * the month's name swaps the grid for a month chooser, and both views share the state of
 * `Calendar`.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { formatDay } from '@/lib/time/days';
import { getMonthWeeks } from '@/lib/time/week';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { MonthChooser } from './MonthChooser';
import { PickerCard, PickerModal } from './PickerModal';

/**
 * The weeks in the grid must start on Monday too, since these names head its columns.
 */
const WEEKDAYS = ['MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN'];

interface CalendarPickerModalProps {
  visible: boolean;
  /** The date with which the calendar opens. */
  selectedDate: Date;
  /** Called with the chosen day, at the same time of day as `selectedDate`. */
  onSelect: (date: Date) => void;
  onClose: () => void;
  title?: string;
  /** Days before `earliest` or after `latest` can't be chosen. */
  earliest?: Date;
  latest?: Date;
}

export function CalendarPickerModal({ visible, ...calendar }: CalendarPickerModalProps) {
  return (
    <PickerModal visible={visible} onClose={calendar.onClose}>
      <Calendar {...calendar} />
    </PickerModal>
  );
}

function Calendar({
  selectedDate,
  onSelect,
  onClose,
  title = 'Edit Date',
  earliest,
  latest,
}: Omit<CalendarPickerModalProps, 'visible'>) {
  // `selectedDate` only gives the starting value. If the prop changes while the calendar is
  // mounted, the candidate stays as it is.
  const [candidate, setCandidate] = useState(selectedDate);
  // Must be local midnight on the first of a month, because `isDay` compares it by its exact time.
  const [month, setMonth] = useState(() => firstOfMonth(selectedDate));
  const [isChoosingMonth, setChoosingMonth] = useState(false);
  const monthName = formatDay(month, 'January 2026');

  function turn(months: number) {
    // `Date` carries months over into the year: from January 2026, -1 gives month -1, which is
    // December 2025. The first exists in every month, so no month is skipped.
    setMonth(new Date(month.getFullYear(), month.getMonth() + months, 1));
  }
  // A day past the end of the month rolls over, so `startOf(32)` in January is 1 February.
  // `isOutside` relies on this for the last day.
  const startOf = (day: number) => new Date(month.getFullYear(), month.getMonth(), day);
  // Both limits count as whole days. With `earliest` on 10 March at 15:00, day 9 is outside
  // because 10 March 0:00 isn't later than the limit, but day 10 can be chosen. With `latest` on
  // 20 March at 15:00, day 20 can be chosen and day 21 can't.
  const isOutside = (day: number) =>
    (earliest && startOf(day + 1) <= earliest) || (latest && startOf(day) > latest);
  function pick(day: number) {
    // Works on a copy, as the candidate is state and may be the caller's own `selectedDate`.
    const picked = new Date(candidate);
    // Year, month and day are set in one call. From 31 January, setting February by itself would
    // roll over into March. The time of day is kept.
    picked.setFullYear(month.getFullYear(), month.getMonth(), day);
    setCandidate(picked);
  }
  // Also serves the month chooser. If no day was tapped, the caller gets `selectedDate` back
  // unchanged.
  function confirm() {
    onSelect(candidate);
    onClose();
  }
  // Moves only the view. `to` has to be local midnight on the first, or no day would be marked as
  // chosen or as today.
  function jump(to: Date) {
    setMonth(to);
    setChoosingMonth(false);
  }

  if (isChoosingMonth) {
    return (
      <PickerCard title={title} onClose={onClose} onConfirm={confirm}>
        <MonthChooser month={month} onChoose={jump} />
      </PickerCard>
    );
  }

  return (
    <PickerCard title={title} onClose={onClose} onConfirm={confirm}>
      <Row justify="between">
        <IconButton
          icon="chevron-back"
          label="Previous month"
          color={colors.hvRed}
          onPress={() => turn(-1)}
        />
        <Touchable
          accessibilityHint="Chooses another year and month"
          onPress={() => setChoosingMonth(true)}
          style={{ flexShrink: 1 }}
        >
          <Row gap="xs">
            <Text
              shrink
              size="action"
              weight="semiBold"
              align="center"
              aria-live="polite"
              maxFontSizeMultiplier={1.5}
            >
              {monthName}
            </Text>
            <Icon name="chevron-down" size={16} color="iconSecondary" />
          </Row>
        </Touchable>
        <IconButton icon="chevron-forward" label="Next month" color={colors.hvRed} onPress={() => turn(1)} />
      </Row>
      <Row padY="sm">
        {WEEKDAYS.map((weekday) => (
          <Text
            fill
            key={weekday}
            size="tiny"
            weight="semiBold"
            color="textMuted"
            align="center"
            maxFontSizeMultiplier={1.3}
          >
            {weekday}
          </Text>
        ))}
      </Row>
      {/* There is always room for six weeks, so that nothing moves under the finger that turns the months. */}
      <Column gap={2} style={{ aspectRatio: 7 / 6.2 }}>
        {getMonthWeeks(month.getFullYear(), month.getMonth()).map((week, index) => (
          <Row key={index}>
            {week.map((day, weekday) =>
              day === null ? (
                <View key={weekday} style={{ flex: 1 }} />
              ) : (
                <Day
                  key={weekday}
                  day={day}
                  label={`${day} ${monthName}`}
                  chosen={isDay(candidate, month, day)}
                  today={isDay(new Date(), month, day)}
                  disabled={isOutside(day)}
                  onPress={() => pick(day)}
                />
              ),
            )}
          </Row>
        ))}
      </Column>
    </PickerCard>
  );
}

interface DayProps {
  day: number;
  label: string;
  chosen: boolean;
  today: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/**
 * A day that is both today and chosen keeps the border and gets the filled background.
 */
function Day({ day, label, chosen, today, disabled, onPress }: DayProps) {
  return (
    <Touchable
      accessibilityLabel={label}
      aria-selected={chosen}
      disabled={disabled}
      onPress={onPress}
      style={[
        { flex: 1, aspectRatio: 1, minWidth: 0, minHeight: 0, borderRadius: 12 },
        today && { borderWidth: 1, borderColor: tint(colors.hvRed, '50') },
        chosen && { backgroundColor: colors.hvRed },
      ]}
    >
      <Text
        weight={chosen ? 'bold' : 'regular'}
        color={chosen ? colors.white : 'textPrimary'}
        align="center"
        maxFontSizeMultiplier={1.6}
      >
        {day}
      </Text>
    </Touchable>
  );
}

function firstOfMonth(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), 1);
}

/**
 * Comparing the first of the month covers month and year at once: 14 March at 18:30 becomes 1
 * March 0:00, which equals `month` only while that March is in view.
 */
function isDay(date: Date, month: Date, day: number): boolean {
  return date.getDate() === day && firstOfMonth(date).getTime() === month.getTime();
}
