import { useState } from 'react';

import { createAvailabilityBlock } from '@/api/marketplace/availability';
import { shiftsAhead } from '@/api/shifts/activeShift';
import { getMyShifts } from '@/api/shifts/queries';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { DayRow, TimeRow } from '@/components/editors/PickedRows';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Columns } from '@/components/screen/Columns';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { LegacyUserId } from '@/lib/ids';
import { formatDateShort } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';

import { defaultWindow, onDay, windowProblem, withTimeOf, type BlockWindow } from './blockWindow';

/** Blocks off a time. "Cancel" only closes the form, and keeps the chosen times. */
export function BlockForm() {
  const userId = useAuth().user?.userId;
  const [isOpen, setOpen] = useState(false);
  const [block, setBlock] = useState(defaultWindow);
  const [isChanged, setChanged] = useState(false);
  const { save, isSending } = useSave(
    async () => {
      await createAvailabilityBlock({
        startsAt: block.start.toISOString(),
        endsAt: block.end.toISOString(),
      });
      await tellOfOwnShifts(block, userId);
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
      <FormFields isSaving={isSending}>
        <WindowRows block={block} onChange={change} />
      </FormFields>
      <Columns most={2}>
        <Button label="Save block" busy={isSending} onPress={check} />
        <Button kind="plain" label="Cancel" disabled={isSending} onPress={() => setOpen(false)} />
      </Columns>
    </Card>
  );
}

/** Names the provider's shifts in the blocked time, as blocking it releases nobody from a shift. */
async function tellOfOwnShifts({ start, end }: BlockWindow, userId?: LegacyUserId): Promise<void> {
  // The block is saved, even if the shifts don't load.
  const shifts = userId ? await getMyShifts(userId).catch(() => []) : [];
  const blocked = shiftsAhead(shifts).filter(
    ({ startDate, endDate }) => new Date(startDate) < end && new Date(endDate) > start,
  );
  if (blocked.length === 0) return;
  const names = [...new Set(blocked.map(({ eventName }) => eventName))].join(', ');
  showAlert(
    'Overlaps with a shift',
    `You're still on for ${names} until someone takes over. Scheduling knows you can't make it.`,
  );
}

function WindowRows({ block, onChange }: { block: BlockWindow; onChange: (block: BlockWindow) => void }) {
  const { start, end } = block;
  return (
    <Column gap="sm">
      <DayRow
        icon="calendar-outline"
        label="Date"
        value={formatDateShort(start)}
        at={start}
        onPick={(day) => onChange(onDay(block, day))}
      />
      <TimeRow
        icon="time-outline"
        label="From"
        at={start}
        minuteStep={1}
        onPick={(time) => onChange({ start: withTimeOf(time, start), end })}
      />
      <TimeRow
        icon="time-outline"
        label="Until"
        at={end}
        minuteStep={1}
        onPick={(time) => onChange({ start, end: withTimeOf(time, end) })}
      />
    </Column>
  );
}
