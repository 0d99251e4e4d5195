import { deviceTzAbbr } from '@/api/recruitment/formats';
import { createInterviewSlot } from '@/api/recruitment/interviews';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { DayRow, TimeRow } from '@/components/editors/PickedRows';
import { useSave } from '@/components/forms/useSave';
import { useServerNow } from '@/contexts/data/useServerNow';
import { formatDay } from '@/lib/time/days';
import { serverNow } from '@/services/serverClock';

export interface SlotTimes {
  start: Date;
  end: Date;
}

interface NewSlotFormProps {
  /** The screen keeps the last times, since the next free time is often near. */
  times: SlotTimes;
  onChange: (times: SlotTimes) => void;
  onAdded: (slotId: string) => void;
  onCancel: () => void;
}

/** Adds a free time for interviews, in the phone's time zone. It ends on the day on which it begins. */
export function NewSlotForm({ times, onChange, onAdded, onCancel }: NewSlotFormProps) {
  const { start, end } = times;
  const slot = { startTime: start.toISOString(), endTime: end.toISOString() };
  function takeUp({ startTime, endTime }: typeof slot): boolean {
    // A kept time that has passed can't be added any more.
    const isAhead = startTime > serverNow();
    if (isAhead) onChange({ start: new Date(startTime), end: new Date(endTime) });
    return isAhead;
  }
  const { save, isSending } = useSave((id) => createInterviewSlot(slot, id), {
    entry: [slot, takeUp],
    draftKey: 'new interview time',
    hasChanges: false,
    failureTitle: 'Not added',
    failureMessage: 'Could not create the slot.',
    then: ({ id }) => onAdded(id),
  });
  const now = useServerNow();
  const problem =
    (end <= start && 'Slot end time must be after the start time.') ||
    (start.getTime() < now && 'Slot must be in the future.');

  return (
    <Card>
      <SectionTitle title={`New slot · times in ${deviceTzAbbr(new Date().toISOString()) || 'local time'}`} />
      <DayRow
        label="Date"
        value={formatDay(start, 'Mon, Jan 5, 2026')}
        at={start}
        onPick={(day) => onChange({ start: onDay(start, day), end: onDay(end, day) })}
      />
      <Row gap="sm" align="stretch">
        <Column fill>
          <TimeRow
            label="Start"
            at={start}
            minuteStep={5}
            onPick={(time) => onChange({ start: time, end })}
          />
        </Column>
        <Column fill>
          <TimeRow label="End" at={end} minuteStep={5} onPick={(time) => onChange({ start, end: time })} />
        </Column>
      </Row>
      <Button label="Add slot" missing={problem} busy={isSending} onPress={() => void save()} />
      <Button kind="plain" label="Cancel" disabled={isSending} onPress={onCancel} />
    </Card>
  );
}

/** Half an hour, from the next full hour. */
export function nextSlot(): SlotTimes {
  const start = new Date(serverNow());
  start.setHours(start.getHours() + 1, 0, 0, 0);
  return { start, end: new Date(start.getTime() + 30 * 60_000) };
}

function onDay(time: Date, day: Date): Date {
  const moved = new Date(time);
  moved.setFullYear(day.getFullYear(), day.getMonth(), day.getDate());
  return moved;
}
