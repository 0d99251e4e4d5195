import { useState } from 'react';

import { isAhead } from '@/api/charts/rules/closeOut';
import { hasComeBack, pickedDisposition } from '@/api/charts/rules/momentOfCare';
import { takeOneOf } from '@/components/editors/takeMoment';
import { CalendarPickerModal } from '@/components/overlays/CalendarPickerModal';
import { TimePickerModal } from '@/components/overlays/TimePickerModal';
import { FormColumns } from '@/components/screen/Columns';
import { Remark } from '@/components/states/Remark';
import { useChart } from '@/contexts/charts/ChartProvider';
import { formatDay } from '@/lib/time/days';
import { formatTime24 } from '@/lib/time/time24';
import { shortZoneNameAt, utcToZonedWallTime, zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

import { FutureWarning } from './FutureWarning';
import { PickedValue } from './PickedValue';

interface DispositionDateTimeFieldProps {
  valueUtc: string;
  /** The event's time zone. If it has none, the phone's counts. */
  timeZone: Zone;
  now: number;
  dateLabel: string;
  timeLabel: string;
  timeModalTitle: string;
  /** Shows while the picked moment is in the future. */
  futureWarning?: string;
  onChange: (instant: string) => void;
}

/** A moment, picked as a date and a time. */
export function DispositionDateTimeField({
  valueUtc,
  timeZone,
  now,
  dateLabel,
  timeLabel,
  timeModalTitle,
  futureWarning,
  onChange,
}: DispositionDateTimeFieldProps) {
  const record = useChart();
  const [open, setOpen] = useState<'date' | 'time' | null>(null);
  const instant = new Date(valueUtc);
  const wallTime = utcToZonedWallTime(instant, timeZone);
  const isWrong = isAhead(valueUtc, now);
  const close = () => setOpen(null);
  /** A moment that is confirmed unchanged stays the same, even in the hour that comes twice when clocks go back. */
  function pick(picked: Date, toMoments: () => string[]) {
    if (picked.getTime() === wallTime.getTime()) return;
    takeOneOf(toMoments(), picked, onChange, { nameOf: (at) => formatDay(at, 'Mon, Jan 5', timeZone) });
  }
  const pickDate = (picked: Date) => pick(picked, () => [zonedWallTimeToUtc(picked, timeZone).toISOString()]);
  const pickTime = (picked: Date) => pick(picked, () => pickedDisposition(picked, timeZone, record, now));

  return (
    <>
      <FormColumns>
        <PickedValue
          label={dateLabel}
          icon="calendar-outline"
          kind="Date"
          value={formatDay(instant, 'Mon, Jan 5, 2026', timeZone)}
          isWrong={isWrong}
          onPress={() => setOpen('date')}
        />
        <PickedValue
          label={timeLabel}
          icon="time-outline"
          kind="Time"
          value={formatTime24(instant, timeZone)}
          zoneName={shortZoneNameAt(instant, timeZone)}
          isWrong={isWrong}
          onPress={() => setOpen('time')}
        />
      </FormColumns>
      {isWrong && futureWarning && <FutureWarning text={futureWarning} />}
      {hasComeBack(record, valueUtc) && (
        <Remark isStrong aria-live="polite" icon="warning" color="alert">
          This is before the last vitals or treatment
        </Remark>
      )}
      <CalendarPickerModal
        visible={open === 'date'}
        title={dateLabel}
        selectedDate={wallTime}
        latest={utcToZonedWallTime(new Date(now), timeZone)}
        onSelect={pickDate}
        onClose={close}
      />
      <TimePickerModal
        visible={open === 'time'}
        title={timeModalTitle}
        selectedTime={wallTime}
        minuteStep={1}
        onSelect={pickTime}
        onClose={close}
      />
    </>
  );
}
