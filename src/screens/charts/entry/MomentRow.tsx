import { asksForDay, notAhead, pickedMoment } from '@/api/charts/rules/momentOfCare';
import { Column } from '@/components/basics/Box';
import { DayRow, TimeRow } from '@/components/editors/PickedRows';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useServerNow } from '@/contexts/data/useServerNow';
import { dayHeading } from '@/lib/time/dayHeading';
import { serverTime } from '@/services/serverClock';

import { useClockOf, useMomentOf } from './useMomentOf';

interface MomentRowProps {
  label: string;
  /** The title of the time picker. */
  title: string;
  /** An ISO time, like the one that `onPicked` gets. */
  value: string;
  onPicked: (time: string) => void;
}

/** When something was done for a patient. Its day is only asked for where the time alone doesn't tell it. */
export function MomentRow({ label, title, value, onPicked }: MomentRowProps) {
  const record = useChart();
  const clockOf = useClockOf();
  const momentOf = useMomentOf();
  const now = useServerNow();
  const hasDay = asksForDay(record, now);
  const at = new Date(value);
  /** A time that is confirmed unchanged stays the same instant, but counts as given. */
  function give(picked: Date, moment: string) {
    onPicked(picked.getTime() === at.getTime() ? value : notAhead(moment, serverTime()));
  }
  return (
    <Column gap="sm">
      {hasDay && (
        <DayRow
          label="Day"
          icon="calendar-outline"
          value={dayHeading(value, undefined, now)}
          at={at}
          latest={new Date(now)}
          onPick={(day) => give(day, day.toISOString())}
        />
      )}
      <TimeRow
        label={label}
        icon="time-outline"
        value={hasDay ? clockOf(value) : momentOf(value)}
        title={title}
        at={at}
        minuteStep={1}
        // Null stands for the phone's own time zone, in which the picker shows its times.
        onPick={(time) => give(time, pickedMoment(time, null, record, serverTime()))}
      />
    </Column>
  );
}
