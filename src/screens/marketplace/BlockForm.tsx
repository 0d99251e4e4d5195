import { useState } from 'react';

import { createAvailabilityBlock } from '@/api/marketplace/availability';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { EditableRow } from '@/components/fields/EditableRow';
import { useSave } from '@/components/forms/useSave';
import { CalendarPickerModal } from '@/components/overlays/CalendarPickerModal';
import { TimePickerModal } from '@/components/overlays/TimePickerModal';
import { Columns } from '@/components/screen/Columns';
import { formatDateShort, formatTime24 } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';

import { defaultWindow, onDay, windowProblem, withTimeOf, type BlockWindow } from './blockWindow';

/** Blocks off a time. What was chosen stays when the form is closed and opened again. */
export function BlockForm() {
  const [isOpen, setOpen] = useState(false);
  const [block, setBlock] = useState(defaultWindow);
  const [isChanged, setChanged] = useState(false);
  const { save, isSending } = useSave(
    async () => {
      await createAvailabilityBlock({
        startsAt: block.start.toISOString(),
        endsAt: block.end.toISOString(),
      });
      setOpen(false);
      setBlock(defaultWindow());
      setChanged(false);
    },
    { entry: [block], hasChanges: isOpen && isChanged, failureTitle: "Couldn't save" },
  );

  function change(changed: BlockWindow) {
    setBlock(changed);
    setChanged(true);
  }

  function check() {
    const problem = windowProblem(block);
    if (problem) showAlert('Check the times', problem);
    else void save();
  }

  if (!isOpen) {
    return <Button kind="secondary" icon="add" label="Block off time" onPress={() => setOpen(true)} />;
  }
  return (
    <Card gap="md">
      <SectionTitle title="Block off time" />
      <WindowRows block={block} onChange={change} />
      <Columns most={2}>
        <Button label={isSending ? 'Saving…' : 'Save block'} disabled={isSending} onPress={check} />
        <Button kind="plain" label="Cancel" disabled={isSending} onPress={() => setOpen(false)} />
      </Columns>
    </Card>
  );
}

function WindowRows({ block, onChange }: { block: BlockWindow; onChange: (block: BlockWindow) => void }) {
  const [picker, setPicker] = useState<'date' | 'start' | 'end' | null>(null);
  const { start, end } = block;
  const close = () => setPicker(null);
  return (
    <Column gap="sm">
      <EditableRow
        icon="calendar-outline"
        label="Date"
        value={formatDateShort(start)}
        onPress={() => setPicker('date')}
      />
      <EditableRow
        icon="time-outline"
        label="From"
        value={formatTime24(start)}
        onPress={() => setPicker('start')}
      />
      <EditableRow
        icon="time-outline"
        label="Until"
        value={formatTime24(end)}
        onPress={() => setPicker('end')}
      />
      <CalendarPickerModal
        visible={picker === 'date'}
        title="Date"
        selectedDate={start}
        onSelect={(day) => onChange(onDay(block, day))}
        onClose={close}
      />
      <TimePickerModal
        visible={picker === 'start'}
        title="From"
        selectedTime={start}
        onSelect={(time) => onChange({ start: withTimeOf(time, start), end })}
        onClose={close}
      />
      <TimePickerModal
        visible={picker === 'end'}
        title="Until"
        selectedTime={end}
        onSelect={(time) => onChange({ start, end: withTimeOf(time, end) })}
        onClose={close}
      />
    </Column>
  );
}
