import { TimeRow } from '@/components/editors/PickedRows';
import { momentDone } from '@/api/charts/rules/momentOfCare';
import { useChart } from '@/contexts/charts/ChartProvider';
import { serverNow } from '@/services/serverClock';

import { useMomentOf } from './useMomentOf';

interface MomentRowProps {
  label: string;
  /** The title of the time picker. */
  title: string;
  /** An ISO time, like the one that `onPicked` gets. */
  value: string;
  onPicked: (time: string) => void;
}

/** When something was done for a patient. Only the time of day is picked: its day follows from when they were here. */
export function MomentRow({ label, title, value, onPicked }: MomentRowProps) {
  const momentOf = useMomentOf();
  const record = useChart();
  const time = new Date(value);
  function pick(picked: Date) {
    const isConfirmed = picked.getTime() === time.getTime();
    // Null stands for the phone's own time zone, in which the picker shows its times.
    onPicked(isConfirmed ? value : momentDone(picked, null, record, Date.parse(serverNow())));
  }
  return (
    <TimeRow
      label={label}
      icon="time-outline"
      value={momentOf(value)}
      title={title}
      at={time}
      minuteStep={1}
      onPick={pick}
    />
  );
}
