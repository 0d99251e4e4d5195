import { useState } from 'react';

import { Column } from '@/components/basics/Box';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { DayRow, TimeRow } from '@/components/editors/PickedRows';
import { navigateBackWithParams } from '@/components/editors/editorHandBack';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDay } from '@/lib/time/days';
import { formatDateTime24WithTz, formatLogTimestamp24 } from '@/lib/time/time24';
import { shortTzLabel, utcToZonedWallTime, zonedWallTimeToUtc } from '@/lib/time/zoneTime';

import type { EditorRoutes } from './routes';

const MINUTE_MS = 60_000;

export function DateTimeEditorScreen({ route, navigation }: ScreenProps<EditorRoutes, 'DateTimeEditor'>) {
  const { title, initialValue, fieldKey, timeZone, minValue, maxValue, minuteStep } = route.params;
  // What clocks in the time zone show, held as a date that shows the same on this device.
  const [initial] = useState(() => toMinute(utcToZonedWallTime(new Date(initialValue), timeZone)));
  const [date, setDate] = useState(initial);
  const [time, setTime] = useState(initial);
  const [problem, setProblem] = useState<string | null>(null);

  const shown = new Date(date);
  shown.setHours(time.getHours(), time.getMinutes());
  const isChanged = shown.getTime() !== initial.getTime();
  const leave = useLeaveGuard(isChanged);

  function save() {
    // An unchanged time stays the same instant, also in the hour that comes twice when the clocks go back.
    const chosen = isChanged ? zonedWallTimeToUtc(shown, timeZone) : toMinute(new Date(initialValue));
    const outside = outsideOf({ minValue, maxValue }, chosen, timeZone);
    setProblem(outside);
    if (outside) return;

    leave(() => navigateBackWithParams(navigation, { [fieldKey]: chosen.toISOString() }));
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title={title}
          onBack={() => navigation.goBack()}
          rightLabel="Save"
          onRightPress={save}
        />
      }
    >
      {timeZone && (
        <IconText icon="time-outline" size="note" color="textQuiet">
          {`Times shown in event timezone (${shortTzLabel(timeZone, zonedWallTimeToUtc(shown, timeZone))}).`}
        </IconText>
      )}
      {problem && <ErrorBanner message={problem} />}
      <Column gap="sm">
        <DayRow
          label="Date"
          value={formatDay(shown, 'Mon, Jan 5, 2026')}
          title="Select Date"
          at={shown}
          onPick={setDate}
        />
        <TimeRow label="Time" title="Select Time" at={shown} minuteStep={minuteStep} onPick={setTime} />
      </Column>
      <Text align="center" color="textQuiet">
        {formatLogTimestamp24(shown)}
      </Text>
    </Screen>
  );
}

/** What is wrong with a time before the earliest or after the latest that makes sense. */
function outsideOf(
  { minValue, maxValue }: Pick<EditorRoutes['DateTimeEditor'], 'minValue' | 'maxValue'>,
  chosen: Date,
  timeZone?: string,
): string | null {
  if (minValue && chosen < toMinute(new Date(minValue))) {
    return `Choose ${formatDateTime24WithTz(minValue, timeZone)} or later.`;
  }
  if (maxValue && chosen > new Date(maxValue)) {
    return `Choose ${formatDateTime24WithTz(maxValue, timeZone)} or earlier.`;
  }
  return null;
}

function toMinute(date: Date): Date {
  return new Date(Math.floor(date.getTime() / MINUTE_MS) * MINUTE_MS);
}
