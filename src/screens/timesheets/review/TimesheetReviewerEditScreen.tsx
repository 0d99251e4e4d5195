/*
 * Lets a reviewer correct the start, end and notes of a timesheet and add a reason. The loaded
 * entry becomes a `Correction` through `correctionOf`, the form holds and tracks it, `Fields`
 * edits it, and `send` translates the changes into a request. Two rules guard the footer button:
 * an end that isn't after the start blocks saving, and a reason alone doesn't count as a change.
 * The loaded entry is undefined while there is nothing to show and null if it wasn't found, and
 * the screen answers these two cases differently.
 */
import type { TimesheetWithProvider } from '@/api/timesheets/queries';
import { timesheet } from '@/api/timesheets/reads';
import { editTimesheetByReviewer } from '@/api/timesheets/review';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm, type Form } from '@/components/forms/useForm';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { firstLine } from '@/components/timesheets/entryTexts';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useLastKnown } from '@/lib/state/useLastKnown';
import { instantOf, isBefore } from '@/lib/time/instants';
import { formatLogTimestamp24WithTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { showAlert } from '@/services/alert';
import { serverTime } from '@/services/serverClock';

import type { TimesheetRoutes } from '../routes';

/**
 * The values being edited. A null time means that none is set, whereas the texts use '' because
 * their fields need a string.
 */
interface Correction {
  start: string | null;
  end: string | null;
  notes: string;
  /**
   * Not part of the timesheet itself: it starts empty and is sent beside the changes, not among
   * them.
   */
  reason: string;
}

/** Corrects somebody else's hours. */
export function TimesheetReviewerEditScreen({
  route,
  navigation,
}: ScreenProps<TimesheetRoutes, 'TimesheetReviewerEdit'>) {
  const { entryId } = route.params;
  const { data: entry, ...loaded } = useLoaded(timesheet(entryId));
  const form = useForm<Correction>(entry && correctionOf(entry), (changes) => send(entryId, changes), {
    failureTitle: 'Could not save',
    failureMessage: 'Could not save the changes.',
    draftKey: `correction of ${entryId}`,
    // Puts the two times in the event's zone, as the fields show them. A time that is null or
    // unchanged passes through as it is.
    inWords: ({ start, end }) => ({
      start: start && formatLogTimestamp24WithTz(start, entry?.eventTimeZone),
      end: end && formatLogTimestamp24WithTz(end, entry?.eventTimeZone),
    }),
    then: navigation.goBack,
  });
  // The title and the fields are drawn from this value, while the save button and the messages
  // about a missing entry depend on `entry` itself.
  const known = useLastKnown(entry);
  // The reason is taken out before counting. Changes of just a reason leave an empty object, so
  // the button says "No changes", while a new end with a reason counts as changed.
  const { reason: _, ...corrected } = form.changes;
  const isChanged = Object.keys(corrected).length > 0;
  // The form has no values before the entry has loaded, and `endsTooEarly` then gives false.
  const isBackwards = endsTooEarly(form.values);

  // The check for backwards times comes first, since such times are usually changes as well and
  // would otherwise be saved. The button is also disabled in that case. Without changes, the press
  // just leaves the form.
  function save() {
    if (isBackwards) showAlert('Invalid times', 'End time must be after start time.');
    else if (isChanged) void form.save();
    else form.leave(navigation.goBack);
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title={known ? titleOf(known) : UNTITLED} onBack={navigation.goBack} />}
      oldSince={loaded.oldSince}
      footer={
        form.isGone ? (
          <DeletedMeanwhile />
        ) : (
          entry && (
            <Button
              label={isChanged ? 'Save changes' : 'No changes'}
              busy={form.isSaving}
              disabled={isBackwards}
              onPress={save}
            />
          )
        )
      }
    >
      {known && form.values && (
        <FormFields isSaving={form.isSaving}>
          <Fields entry={known} form={form} />
        </FormFields>
      )}
      {entry === null && !form.values && (
        <EmptyState
          title="Not found"
          message="This timesheet could not be loaded."
          action={{ label: 'OK', onPress: navigation.goBack }}
        />
      )}
      {entry === undefined && <NotLoaded {...loaded} failedTitle="Could not load this timesheet." />}
    </Screen>
  );
}

/**
 * Used while no entry is known, and for one that has neither an event name nor a task.
 */
const UNTITLED = 'Edit Timesheet';

function titleOf({ eventName, task }: TimesheetWithProvider): string {
  return firstLine(eventName) || firstLine(task) || UNTITLED;
}

function correctionOf({ timeStart, timeEnd, notes }: TimesheetWithProvider): Correction {
  // An empty start becomes null, so the rest of the form has one value for "no time". Missing
  // notes become '', and `send` turns blank notes back into null.
  return { start: timeStart || null, end: timeEnd, notes: notes ?? '', reason: '' };
}

/**
 * Needs both times to judge. A missing start or end, or a form without values, gives false, so an
 * end that was cleared doesn't block saving. Equal times count as too early, because the start
 * isn't before the end.
 */
function endsTooEarly(times: Pick<Correction, 'start' | 'end'> | undefined): boolean {
  return Boolean(times?.start && times.end) && !isBefore(times!.start, times!.end);
}

function send(timesheetId: string, { start, end, notes, reason }: Partial<Correction>) {
  // Undefined and null mean different things here: undefined leaves a field alone and null empties
  // it. A null start is therefore sent as undefined and can't erase the saved one, while a null
  // end goes through and clears it. Notes of just spaces become null, but other notes keep their
  // spaces. A blank reason becomes null.
  return editTimesheetByReviewer({
    timesheetId,
    changes: {
      timeStart: start ?? undefined,
      timeEnd: end,
      notes: notes === undefined || notes.trim() ? notes : null,
    },
    reason: reason?.trim() || null,
  });
}

/** For so long after a shift, its provider may still be at work. */
const OVERTIME_MS = 3 * 3_600_000;

/**
 * The warnings are advice and don't stop the reviewer from saving; only an end that isn't after
 * the start does. The one about restarting the clock needs a saved end that has been cleared in
 * the form, and appears until three hours after the scheduled end: for a shift scheduled to end at
 * 18:00, until 21:00.
 */
function Fields({ entry, form }: { entry: TimesheetWithProvider; form: Form<Correction> }) {
  const { eventTimeZone: zone, scheduledStart, scheduledEnd, provider, status } = entry;
  // The form's values may be undefined as far as the types know, so both times fall back to null
  // and appear as not set.
  const { start = null, end = null } = form.values ?? {};
  const whose = provider ? `${provider.name}'s` : 'this';
  return (
    <Column gap="sm">
      <Text color="textSecondary">
        {`Editing ${whose} timesheet. The contractor will be notified that their timesheet was updated.`}
      </Text>
      <Columns most={2}>
        <Column gap="sm">
          <TimeField form={form} name="start" value={start} zone={zone} empty="—" openAt={start} />
          {isBefore(start, scheduledStart) && (
            <Warning
              text={`Start is before the scheduled shift start (${formatLogTimestamp24WithTz(scheduledStart!, zone)}).`}
            />
          )}
          <TimeField
            form={form}
            name="end"
            value={end}
            zone={zone}
            empty="Not set"
            openAt={end ?? start}
            onClear={() => clearEnd(entry, form)}
          />
          {entry.timeEnd && !end && serverTime() < instantOf(scheduledEnd) + OVERTIME_MS && (
            <Warning
              text={`If a reviewer checked ${provider?.name ?? 'the provider'} out, saving without an end restarts their clock.`}
            />
          )}
          {isBefore(scheduledEnd, end) && (
            <Warning
              text={`End is past the scheduled shift end (${formatLogTimestamp24WithTz(scheduledEnd!, zone)}).`}
            />
          )}
          {end && status === 'In Progress' && (
            <Warning
              text={`${provider ? `${provider.name}'s` : 'This'} clock is still running. Saving this end stops it.`}
            />
          )}
          {endsTooEarly(form.values) && (
            <Text size="note" weight="medium" color="destructive" aria-live="polite">
              End must be after start.
            </Text>
          )}
        </Column>
        <Column gap="lg">
          <FormField
            label="Notes"
            multiline
            placeholder="Notes for this timesheet…"
            helperText={entry.questions.join('\n') || undefined}
            {...form.field('notes')}
          />
          <FormField
            label="Reason for change"
            helperText="Optional but recommended. Visible to the contractor in the timesheet history."
            multiline
            placeholder={'e.g. "Forgot to clock out — verified end time with on-site lead"'}
            {...form.field('reason')}
          />
        </Column>
      </Columns>
    </Column>
  );
}

/**
 * Looks at the saved end and not at the one in the form. Office work saved without an end can
 * therefore have a newly entered end taken out again, while a saved end stays.
 */
function clearEnd({ type, timeEnd }: TimesheetWithProvider, form: Form<Correction>): void {
  // Without an end, office work would count as still running.
  if (type === 'admin' && timeEnd) {
    showAlert('This work has ended', 'Office work that has ended can’t be resumed. Reject it instead.');
  } else {
    // Changes just the form. The timesheet keeps its end until the reviewer saves, when the null
    // is sent on as `timeEnd`.
    form.set('end', null);
  }
}

interface TimeFieldProps {
  form: Form<Correction>;
  name: 'start' | 'end';
  value: string | null;
  /** The event's time zone. */
  zone: Zone;
  /** Shown if there is no time. */
  empty: string;
  /**
   * Where the picker opens. The end field passes the start if it has no end yet, so the reviewer
   * begins near the shift.
   */
  openAt: string | null;
  /**
   * The start field leaves this out and so has no Clear button. The end field shows the button
   * only while it has a value.
   */
  onClear?: () => void;
}

/**
 * Keyed by the names of the form's fields, so that `name` alone selects both the texts and the
 * value that `onEdited` sets. The field keys differ because both rows are on the screen together.
 */
const TIME_FIELDS = {
  start: { label: 'Start', title: 'Start Time', fieldKey: 'tsStart' },
  end: { label: 'End', title: 'End Time', fieldKey: 'tsEnd' },
} as const;

/**
 * Formats the value for display only. What the picker returns goes into the form unformatted,
 * under `name`.
 */
function TimeField({ form, name, value, zone, empty, openAt, onClear }: TimeFieldProps) {
  const rowRoom = useTextRoom(200);
  return (
    <Row wrap gap="sm">
      <Column style={rowRoom}>
        <DateTimeRow
          {...TIME_FIELDS[name]}
          icon="time-outline"
          value={value && formatLogTimestamp24WithTz(value, zone)}
          maxPreviewLines={4}
          placeholder={empty}
          openAt={openAt}
          zone={zone}
          minuteStep={1}
          onEdited={(time) => form.set(name, time)}
        />
      </Column>
      {onClear && value && <TextButton label="Clear" color="destructive" onPress={onClear} />}
    </Row>
  );
}

/**
 * For advice that doesn't block saving. The message about an end before the start is drawn
 * separately, in the destructive colour.
 */
const Warning = ({ text }: { text: string }) => (
  <Text size="note" weight="medium" color="alert">
    {text}
  </Text>
);
