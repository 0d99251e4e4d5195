import { useState } from 'react';

import { EditableRow } from '@/components/fields/EditableRow';
import { TimePickerModal } from '@/components/overlays/TimePickerModal';
import { latestTime } from '@/lib/time/latestTime';
import { serverNow } from '@/services/serverClock';

import { useMomentOf } from './useMomentOf';

interface MomentRowProps {
  label: string;
  /** Of the picker. */
  title: string;
  /** An ISO time, as what is picked. */
  value: string;
  /** Of a record that is corrected. */
  keepsDay: boolean;
  onPicked: (time: string) => void;
}

/** When something was done for a patient. Only the time of day is picked, and it is never ahead. */
export function MomentRow({ label, title, value, keepsDay, onPicked }: MomentRowProps) {
  const momentOf = useMomentOf();
  const [isOpen, setOpen] = useState(false);
  const time = new Date(value);
  function pick(picked: Date) {
    const isConfirmed = picked.getTime() === time.getTime();
    const now = new Date(serverNow());
    onPicked(
      isConfirmed ? value : latestTime(picked, { now, day: keepsDay ? time : undefined }).toISOString(),
    );
  }
  return (
    <>
      <EditableRow label={label} icon="time-outline" value={momentOf(value)} onPress={() => setOpen(true)} />
      <TimePickerModal
        visible={isOpen}
        selectedTime={time}
        minuteStep={1}
        title={title}
        onSelect={pick}
        onClose={() => setOpen(false)}
      />
    </>
  );
}
