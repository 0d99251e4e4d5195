import { useState, type ComponentProps } from 'react';

import { formatBareTime24 } from '@/lib/time/time24';

import { EditableRow } from '../fields/EditableRow';
import { CalendarPickerModal } from '../overlays/CalendarPickerModal';
import { TimePickerModal } from '../overlays/TimePickerModal';

interface PickedRowProps extends Omit<ComponentProps<typeof EditableRow>, 'onPress'> {
  /** What the picker opens with. It knows no zones: the phone's clocks count. */
  at: Date;
  onPick: (picked: Date) => void;
  /** The title of the picker, where the row's label doesn't say enough. */
  title?: string;
}

/** Shows a day as its screen writes it; a tap opens a calendar over the screen. */
export function DayRow({
  at,
  onPick,
  title,
  latest,
  ...row
}: PickedRowProps & Pick<ComponentProps<typeof CalendarPickerModal>, 'latest'>) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <EditableRow {...row} onPress={() => setOpen(true)} />
      <CalendarPickerModal
        visible={isOpen}
        title={title ?? row.label}
        selectedDate={at}
        latest={latest}
        onSelect={onPick}
        onClose={() => setOpen(false)}
      />
    </>
  );
}

/** Shows a time of day, such as 19:00; a tap opens a clock over the screen. */
export function TimeRow({
  at,
  onPick,
  title,
  minuteStep,
  ...row
}: PickedRowProps & Pick<ComponentProps<typeof TimePickerModal>, 'minuteStep'>) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <EditableRow value={formatBareTime24(at)} {...row} onPress={() => setOpen(true)} />
      <TimePickerModal
        visible={isOpen}
        title={title ?? row.label}
        selectedTime={at}
        minuteStep={minuteStep}
        onSelect={onPick}
        onClose={() => setOpen(false)}
      />
    </>
  );
}
