/*
 * Edits one report schedule, or makes a new one, in a sheet with a label, a start, an end and a
 * switch. Moment turns what its pickers return into ISO strings, the form keeps those, and saving
 * first checks their order and then writes the columns. A refused order and a failed write appear
 * in the same banner, and a successful write closes the sheet.
 */
import { useState } from 'react';

import {
  addSchedule,
  changeSchedule,
  type ProgressReportSchedule,
  type ReportedEvent,
} from '@/api/events/reportSchedules';
import { Row, Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { TextRoom } from '@/components/basics/TextRoom';
import { DayRow, TimeRow } from '@/components/editors/PickedRows';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { SheetModal } from '@/components/overlays/SheetModal';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { writtenAnew } from '@/lib/changedFields';

import { clocksNote, formatDate, formatEventDateRange, formatTime12 } from './reportTimes';

/**
 * The event supplies the starting times of a new schedule, the line about when it runs and the
 * button that copies its dates.
 */
interface ScheduleEditorProps {
  eventId: string;
  event: ReportedEvent;
  /** Null for a new schedule. */
  schedule: ProgressReportSchedule | null;
  onClose: () => void;
}

/**
 * Four hours, used for the end of a new schedule if the event has no end date: opened at 14:00, it
 * then suggests 18:00.
 */
const USUAL_LENGTH_MS = 4 * 60 * 60 * 1000;
/**
 * Limits what can be typed into the label field, in characters.
 */
const MAX_LABEL = 200;
/** The form's fields from which each column is written. */
const MADE_OF = {
  label: ['label'],
  period_start_at: ['start'],
  period_end_at: ['end'],
  enabled: ['enabled'],
} as const;

export function ScheduleEditor({ eventId, event, schedule, onClose }: ScheduleEditorProps) {
  // Each time comes from the schedule, else from the event, else from the clock. The function runs
  // on the first render only; otherwise the clock would give the form new starting values on later
  // renders.
  const [before] = useState(() => ({
    label: schedule?.label ?? '',
    start: schedule?.period_start_at ?? event.startDate ?? new Date().toISOString(),
    end: schedule?.period_end_at ?? event.endDate ?? new Date(Date.now() + USUAL_LENGTH_MS).toISOString(),
    enabled: schedule?.enabled ?? true,
  }));
  // Written by two sources: the order check in save() and the form's own failure message.
  const [problem, setProblem] = useState<string | null>(null);
  // The draft key holds the schedule's id, or the event's for a new schedule, so that text left in
  // one editor does not turn up in another.
  const form = useForm(
    before,
    (changes, { label, start, end, enabled }, id) => {
      // Turns the fields into columns: a label of nothing but spaces becomes null, which lets the
      // list fall back to the period, and both times are written in UTC.
      const entry = {
        label: label.trim() || null,
        period_start_at: new Date(start).toISOString(),
        period_end_at: new Date(end).toISOString(),
        enabled,
      };
      // An edit sends the entry through writtenAnew, where MADE_OF tells which columns the changed
      // fields belong to. A new schedule needs the whole entry, along with the id that the form
      // provides.
      return schedule
        ? changeSchedule(schedule, writtenAnew(entry, MADE_OF, changes))
        : addSchedule(id, eventId, entry);
    },
    {
      draftKey: schedule ? `report schedule ${schedule.id}` : `new report schedule of ${eventId}`,
      isNew: !schedule,
      // Puts the message into the sheet's own banner; the first argument is not used.
      tell: (_, message) => setProblem(message),
      then: onClose,
    },
  );
  const { label, start, end } = form.values!;

  // Equal times are refused as well, since the start must be strictly earlier. Comparing parsed
  // instants rather than text keeps this right for strings with different offsets, and an
  // unreadable time gives NaN, which also fails the test. A valid order clears the old message
  // before the next attempt.
  function save() {
    const isOrdered = Date.parse(start) < Date.parse(end);
    setProblem(isOrdered ? null : 'End must be after start.');
    if (isOrdered) void form.save();
  }

  // Both the header's button and the sheet's close request go through the form, which is handed
  // onClose. After a successful save, onClose is called directly instead.
  const close = () => form.close(onClose);

  // Written in the event's own time zone, whereas the pickers below use the phone's; that is why
  // the zone and the note on clocks are both shown. An empty range hides the line.
  const range = formatEventDateRange(event.startDate, event.endDate, event.timeZone);
  return (
    <SheetModal visible waits onRequestClose={close}>
      <Screen
        header={
          <ScreenHeader
            title={schedule ? 'Edit schedule' : 'New schedule'}
            onClose={close}
            rightLabel={form.isSaving ? '…' : 'Save'}
            onRightPress={form.isSaving ? undefined : save}
          />
        }
      >
        <FormFields isSaving={form.isSaving}>
          <Column gap="xs">
            {range !== '' && (
              <Text color="textSecondary">
                {`Event runs ${range}${event.timeZone ? `  ·  ${event.timeZone}` : ''}`}
              </Text>
            )}
            <Text size="label" color="textQuiet">
              {clocksNote()}
            </Text>
          </Column>
          <FormField
            label="Label (optional)"
            placeholder="e.g. Day 1 — Day shift"
            maxLength={MAX_LABEL}
            {...form.field('label')}
            value={label}
          />
          <Moment label="Period start" value={start} onChange={(time) => form.set('start', time)} />
          <Moment label="Period end (fires)" value={end} onChange={(time) => form.set('end', time)} />
          {(event.startDate || event.endDate) && (
            <Row>
              <TextButton
                size="body"
                label="Use event start → end"
                style={{ flexShrink: 1 }}
                onPress={() =>
                  form.change({
                    ...(event.startDate && { start: event.startDate }),
                    ...(event.endDate && { end: event.endDate }),
                  })
                }
              />
            </Row>
          )}
          <RowGroup>
            <SwitchRow
              title="Enabled"
              value={form.values!.enabled}
              onValueChange={(enabled) => form.set('enabled', enabled)}
            />
          </RowGroup>
        </FormFields>
        <ErrorBanner message={problem} />
      </Screen>
    </SheetModal>
  );
}

interface MomentProps {
  label: string;
  value: string;
  /**
   * Gets the whole moment as an ISO string in UTC, whichever of the two pickers was used.
   */
  onChange: (time: string) => void;
}

/** A day and a time, each with a picker of its own. */
function Moment({ label, value, onChange }: MomentProps) {
  const moment = new Date(value);
  // Both pickers share this object and start from the full moment, so each has the day as well as
  // the time to work from. The result is converted back to text here, because the form stores
  // strings.
  const picker = { at: moment, title: label, onPick: (time: Date) => onChange(time.toISOString()) };
  return (
    <Column gap="sm">
      <Text size="label" weight="semiBold">
        {label}
      </Text>
      <Row wrap align="stretch" gap="sm">
        <TextRoom least={170} style={{ flexGrow: 3 }}>
          <DayRow label="Date" value={formatDate(moment)} {...picker} />
        </TextRoom>
        <TextRoom least={110} style={{ flexGrow: 2 }}>
          <TimeRow label="Time" value={formatTime12(moment)} minuteStep={1} {...picker} />
        </TextRoom>
      </Row>
    </Column>
  );
}
