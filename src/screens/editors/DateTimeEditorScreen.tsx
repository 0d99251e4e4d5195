import { useState } from 'react';

import { Column } from '@/components/basics/Box';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { DayRow, TimeRow } from '@/components/editors/PickedRows';
import { navigateBackWithParams } from '@/components/editors/editorHandBack';
import { takeMoment } from '@/components/editors/takeMoment';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDay } from '@/lib/time/days';
import { formatDateTime24WithTz, formatLogTimestamp24 } from '@/lib/time/time24';
import { shortTzLabel, utcToZonedWallTime } from '@/lib/time/zoneTime';

import type { EditorRoutes } from './routes';

const MINUTE_MS = 60_000;

export function DateTimeEditorScreen({ route, navigation }: ScreenProps<EditorRoutes, 'DateTimeEditor'>) {
  const { title, initialValue, fieldKey, timeZone, minValue, maxValue, minuteStep } = route.params;
  const [initial] = useState(() => toMinute(new Date(initialValue)));
  const [chosen, setChosen] = useState(initial);
  const [problem, setProblem] = useState<string | null>(null);
  const leave = useLeaveGuard(chosen.getTime() !== initial.getTime());

  // What clocks in the time zone show, held as a date that shows the same on this device.
  const shown = utcToZonedWallTime(chosen, timeZone);
  const pick = (picked: Date) => takeMoment(picked, timeZone, setChosen);

  function save() {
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
          {`Times shown in event timezone (${shortTzLabel(timeZone, chosen)}).`}
        </IconText>
      )}
      {problem && <ErrorBanner message={problem} />}
      <Column gap="sm">
        <DayRow
          label="Date"
          value={formatDay(shown, 'Mon, Jan 5, 2026')}
          title="Select Date"
          at={shown}
          onPick={pick}
        />
        <TimeRow label="Time" title="Select Time" at={shown} minuteStep={minuteStep} onPick={pick} />
      </Column>
      <Text align="center" color="textQuiet">
        {formatLogTimestamp24(chosen, timeZone)}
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
