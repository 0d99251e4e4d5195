import { useState } from 'react';

import { formatEventTime } from '@/lib/time/eventTime';
import { utcToZonedWallTime } from '@/lib/time/zoneTime';

import { EditableRow } from '../fields/EditableRow';
import { CalendarPickerModal } from '../overlays/CalendarPickerModal';
import { TimePickerModal } from '../overlays/TimePickerModal';
import { takeMoment } from './takeMoment';

interface EventTimeRowProps {
  label: string;
  value: Date;
  /** The event's time zone. Without one, that of the phone counts. */
  timeZone: string | null | undefined;
  /** The calendar offers only the days from `earliest` to `latest`. */
  earliest?: Date;
  latest?: Date;
  onChange: (time: Date) => void;
  disabled?: boolean;
}

/** A date and time of an event. It is shown and picked in the event's time zone, wherever the phone is. */
export function EventTimeRow({
  label,
  value,
  timeZone,
  earliest,
  latest,
  onChange,
  disabled,
}: EventTimeRowProps) {
  const [isPickingDay, setPickingDay] = useState(false);
  const [day, setDay] = useState<Date | null>(null);
  // The pickers know no zones: they are given what the event's clocks show.
  const shown = utcToZonedWallTime(value, timeZone);
  return (
    <>
      <EditableRow
        icon="time-outline"
        label={label}
        value={formatEventTime(value, timeZone)}
        maxPreviewLines={4}
        disabled={disabled}
        onPress={() => setPickingDay(true)}
      />
      <CalendarPickerModal
        visible={isPickingDay}
        selectedDate={shown}
        earliest={earliest && utcToZonedWallTime(earliest, timeZone)}
        latest={latest && utcToZonedWallTime(latest, timeZone)}
        onSelect={setDay}
        onClose={() => setPickingDay(false)}
      />
      <TimePickerModal
        visible={day !== null}
        selectedTime={day ?? shown}
        minuteStep={1}
        onSelect={(time) => takeMoment(new Date(time.setSeconds(0, 0)), timeZone, onChange)}
        onClose={() => setDay(null)}
      />
    </>
  );
}
