import { useState } from 'react';
import { Keyboard, useWindowDimensions } from 'react-native';

import { calcAgeFromDob, formatDobUS, isMinor } from '@/api/charts/rules/birthDates';
import {
  daysInMonth,
  FIRST_BIRTH_YEAR,
  maskTypedDate,
  parseIsoDob,
  readTypedDob,
  toIsoDate,
  type CalendarDate,
} from '@/api/charts/rules/dateEntry';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ButtonPair } from '@/components/basics/ButtonPair';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { handBack } from '@/components/editors/editorHandBack';
import { FramedTextField } from '@/components/fields/TextField';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Wheel, WheelRow } from '@/components/overlays/Wheel';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { ChartRoutes } from '@/screens/charts/routes';

import { pickedDob } from './pickerResults';

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];
/** Where the wheels stand until there is a date. */
const MIDDLE: CalendarDate = { year: 2000, month: 1, day: 1 };

/** The day stays as it was chosen while the month is turned, and a shorter month only lowers what shows. */
const shownDay = ({ year, month, day }: CalendarDate) => Math.min(day, daysInMonth(year, month));
const isoOf = (date: CalendarDate) => toIsoDate(date.year, date.month, shownDay(date));

/** Asks for a date of birth: typed, or on wheels. What the field says is what counts. */
export function DOBPickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'DOBPicker'>) {
  const { currentDob = '' } = route.params;
  const start = parseIsoDob(currentDob);
  const before = start ? formatDobUS(currentDob) : '';
  const [typed, setTyped] = useState(before);
  const [date, setDate] = useState(start ?? MIDDLE);
  const dob = readTypedDob(typed);
  const leave = useLeaveGuard(typed !== before);

  function type(text: string) {
    const masked = maskTypedDate(text);
    setTyped(masked);
    const entered = readTypedDob(masked);
    if (!entered) return;
    setDate(parseIsoDob(entered)!);
    Keyboard.dismiss();
  }
  function turn(part: Partial<CalendarDate>) {
    const turned = { ...date, ...part };
    // A wheel also reports when it stops where it was. That must not overwrite what is being typed.
    if (isoOf(turned) === isoOf(date)) return;
    setDate(turned);
    setTyped(formatDobUS(isoOf(turned)));
  }
  const finish = (value: string) => leave(() => handBack(navigation, pickedDob, { fieldKey: 'dob', value }));

  return (
    <Screen
      header={<ScreenHeader title="Date of Birth" onBack={navigation.goBack} />}
      footer={
        <ButtonPair>
          {currentDob !== '' && <Button kind="secondary" label="Clear DOB" onPress={() => finish('')} />}
          <Button label="Confirm" disabled={!dob} onPress={() => dob && finish(dob)} />
        </ButtonPair>
      }
    >
      <Column align="center" gap="md">
        <DateField value={typed} isInvalid={dob === null} onChangeText={type} />
        <AgeLine dob={dob} />
        <Text color="textSecondary" align="center">
          Type the date, or scroll to pick
        </Text>
        <DateWheels date={date} onTurn={turn} />
      </Column>
    </Screen>
  );
}

interface DateFieldProps {
  value: string;
  isInvalid: boolean;
  onChangeText: (text: string) => void;
}

function DateField({ value, isInvalid, onChangeText }: DateFieldProps) {
  const error = useColor('destructive');
  return (
    <FramedTextField
      accessibilityLabel="Date of birth: month, day, year"
      aria-invalid={isInvalid}
      inputMode="numeric"
      maxLength={10}
      maxFontSizeMultiplier={1.3}
      placeholder="MM/DD/YYYY"
      selectTextOnFocus
      value={value}
      onChangeText={onChangeText}
      style={[
        { width: '100%', maxWidth: 320, minHeight: 68, textAlign: 'center', fontSize: 28 },
        isInvalid && { borderWidth: 2, borderColor: error },
      ]}
    />
  );
}

/** `dob` is undefined until the field is complete, and null if it isn't a date. */
function AgeLine({ dob }: { dob: string | null | undefined }) {
  const age = calcAgeFromDob(dob);
  const isYoung = isMinor({ age });
  const text =
    dob === null
      ? 'Invalid date'
      : age !== null && age >= 0
        ? `${age} years old${isYoung ? '  ·  Minor' : ''}`
        : '—';
  return (
    <Text
      size="heading"
      weight="semiBold"
      aria-live="polite"
      color={dob === null ? 'destructive' : isYoung ? 'alert' : 'textSecondary'}
    >
      {text}
    </Text>
  );
}

interface DateWheelsProps {
  date: CalendarDate;
  onTurn: (part: Partial<CalendarDate>) => void;
}

function DateWheels({ date, onTurn }: DateWheelsProps) {
  const { year, month } = date;
  const thisYear = new Date().getFullYear();
  const window = useWindowDimensions();
  // The wheels grow with the text size, up to the same limit as their texts.
  const growth = Math.min(window.fontScale, 1.3);
  const isNarrow = window.width < 280 * growth + 64;
  return (
    <Column background="surface" radius="md" padY="md" style={{ alignSelf: 'stretch' }}>
      <WheelRow>
        <Wheel
          label="Month"
          width={(isNarrow ? 64 : 140) * growth}
          entries={isNarrow ? MONTHS.map((name) => name.slice(0, 3)) : MONTHS}
          chosen={month - 1}
          onChoose={(index) => onTurn({ month: index + 1 })}
        />
        <Wheel
          label="Day"
          width={60 * growth}
          entries={countedFrom(1, daysInMonth(year, month))}
          chosen={shownDay(date) - 1}
          onChoose={(index) => onTurn({ day: index + 1 })}
        />
        <Wheel
          label="Year"
          width={80 * growth}
          entries={countedFrom(FIRST_BIRTH_YEAR, thisYear - FIRST_BIRTH_YEAR + 1).reverse()}
          chosen={thisYear - year}
          onChoose={(index) => onTurn({ year: thisYear - index })}
        />
      </WheelRow>
    </Column>
  );
}

const countedFrom = (first: number, count: number) =>
  Array.from({ length: count }, (_, index) => String(first + index));
