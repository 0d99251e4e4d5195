/*
 * Lists an event's report schedules and lets those who may edit add, change, switch and delete
 * them. The schedules and the event are loaded separately: the list can appear first, while
 * adding, editing and the warnings about unsent reports wait for the event. Each row gets its
 * warning from whyUnsent, and stateOf combines that with the run times into one status line.
 * Adding and editing share one ScheduleEditor, opened through the editing state.
 */
import { useState } from 'react';

import {
  changeSchedule,
  removeSchedule,
  reportedEvent,
  reportSchedules,
  type ProgressReportSchedule,
  type ReportedEvent,
} from '@/api/events/reportSchedules';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { Switch } from '@/components/fields/Switch';
import { useSending } from '@/components/forms/useSending';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { isBefore } from '@/lib/time/instants';
import { useNow } from '@/lib/time/useNow';
import { askFirst } from '@/services/ask';

import type { EventRoutes } from '../routes';
import { clocksNote, describe, formatRel } from './reportTimes';
import { ScheduleEditor } from './ScheduleEditor';

/** When an event's reports go out, and about which time each. */
export function ProgressReportSchedulesScreen({
  route,
  navigation,
}: ScreenProps<EventRoutes, 'ProgressReportSchedules'>) {
  const { eventId, eventName, canEdit } = route.params;
  // The same read is given to useLoaded and to showAtOnce below, so a switched schedule changes in
  // the very list that is on screen.
  const read = reportSchedules(eventId);
  const loaded = useLoaded(read);
  const { data: schedules } = loaded;
  const { data: event } = useLoaded(reportedEvent(eventId));
  // Null means that the editor is closed, 'new' opens it empty, and a schedule opens it for that
  // one. The editor also needs the event, so it stays hidden until that has loaded.
  const [editing, setEditing] = useState<ProgressReportSchedule | 'new' | null>(null);
  const { run } = useSending();

  // The first function passed to showAtOnce rewrites the list on screen and the second sends the
  // change. Just the row with the same id is copied with the new value; the other rows keep their
  // objects.
  const toggle = (schedule: ProgressReportSchedule, enabled: boolean) =>
    run(
      () =>
        showAtOnce(
          read,
          (all) => all.map((other) => (other.id === schedule.id ? { ...other, enabled } : other)),
          () => changeSchedule(schedule, { enabled }),
        ),
      {},
      schedule.id,
    );

  // Without a label, the question names the schedule by its period, as the row does.
  function askToRemove(schedule: ProgressReportSchedule) {
    askFirst('Delete schedule', `Delete "${schedule.label || describe(schedule)}"?`, {
      yes: 'Delete',
      isDestructive: true,
      // Removal starts from the answer, not from the tap on the bin. The schedule's id goes along
      // to run(), as it does for the switch.
      then: () => run(() => removeSchedule(schedule), { failureTitle: 'Not deleted' }, schedule.id),
    });
  }

  return (
    <Screen
      {...loaded}
      header={
        <ScreenHeader
          title="Schedules"
          subtitle={eventName || undefined}
          onBack={navigation.goBack}
          rightLabel={canEdit ? 'Add schedule' : undefined}
          rightIcon={canEdit ? 'add-circle' : undefined}
          rightDisabled={!event}
          onRightPress={canEdit ? () => setEditing('new') : undefined}
        />
      }
    >
      {schedules?.length ? (
        <RowGroup note={clocksNote()}>
          {schedules.map((schedule) => (
            <ScheduleRow
              key={schedule.id}
              schedule={schedule}
              canEdit={canEdit}
              whyUnsent={event ? whyUnsent(schedule, event) : null}
              onToggle={(enabled) => void toggle(schedule, enabled)}
              onEdit={() => setEditing(schedule)}
              onDelete={() => askToRemove(schedule)}
            />
          ))}
        </RowGroup>
      ) : (
        <NotLoaded
          {...loaded}
          empty={
            <EmptyState
              icon="calendar-outline"
              title={canEdit ? 'No schedules yet. Tap + to add one.' : 'No schedules yet.'}
              message={
                canEdit
                  ? 'Each schedule fires once when its period ends. Add one per reporting window — or use "Use event start → end" for a single end-of-event report.'
                  : undefined
              }
            />
          }
        />
      )}
      {editing && event && (
        <ScheduleEditor
          eventId={eventId}
          event={event}
          schedule={editing === 'new' ? null : editing}
          onClose={() => setEditing(null)}
        />
      )}
    </Screen>
  );
}

interface ScheduleRowProps {
  schedule: ProgressReportSchedule;
  canEdit: boolean;
  /**
   * Null if nothing speaks against sending, and also while the event has not loaded. Otherwise it
   * is the end of a sentence, which stateOf puts after "but".
   */
  whyUnsent: string | null;
  onToggle: (enabled: boolean) => void;
  onEdit: () => void;
  onDelete: () => void;
}

function ScheduleRow({ schedule, canEdit, whyUnsent, onToggle, onEdit, onDelete }: ScheduleRowProps) {
  const { label, enabled, last_run_at } = schedule;
  // The time comes from useNow and is passed down, so that "today", the 24-hour limit and the rest
  // of the line are judged by one clock reading.
  const state = stateOf(schedule, whyUnsent, new Date(useNow()));
  const period = describe(schedule);
  // The title also names the switch and the buttons for screen readers, so it must not be empty.
  // If there is no label, the period becomes the title and is not repeated below it. The switch is
  // locked once the report has run, even for those who may edit.
  const title = label || period;
  return (
    <Row wrap justify="end" padX="md" padY="sm" style={{ columnGap: 4 }}>
      <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 180 }}>
        <Text weight="semiBold">{title}</Text>
        {label && (
          <Text size="label" color="textSecondary">
            {period}
          </Text>
        )}
        {state && (
          <Text size="label" weight="medium" color={state.color}>
            {state.text}
          </Text>
        )}
      </Column>
      <Row gap="xs">
        <Switch
          label={`Send ${title}`}
          value={enabled}
          disabled={!canEdit || last_run_at !== null}
          onValueChange={onToggle}
        />
        {canEdit && (
          <>
            <IconButton icon="create-outline" label={`Edit ${title}`} onPress={onEdit} />
            <IconButton
              icon="trash-outline"
              label={`Delete ${title}`}
              color="destructive"
              onPress={onDelete}
            />
          </>
        )}
      </Row>
    </Row>
  );
}

/** The server gives up on a report that couldn't go out for this long. */
const GIVEN_UP_AFTER_MS = 24 * 60 * 60 * 1000;

/**
 * The order of the checks matters: a sent report says so even if it was later switched off, and a
 * disabled or unscheduled one shows nothing, however old it is.
 */
function stateOf(
  { enabled, last_run_at, next_run_at }: ProgressReportSchedule,
  whyUnsent: string | null,
  now: Date,
): { text: string; color: ColorValue } | null {
  if (last_run_at) return { text: `Sent ${formatRel(last_run_at, now)}`, color: 'success' };
  if (!enabled || !next_run_at) return null;
  // The limit itself still counts as waiting. A report due on March 4 at 15:00 reads "Fires" up to
  // March 5 at 15:00 and "Not sent" from the next millisecond on.
  if (now.getTime() - Date.parse(next_run_at) > GIVEN_UP_AFTER_MS)
    return { text: 'Not sent', color: 'alert' };
  const fires = `Fires ${formatRel(next_run_at, now)}`;
  if (!whyUnsent) return { text: fires, color: 'textSecondary' };
  // Joined as, for example, "Fires today 3:05 PM, but nobody gets it: the event has no
  // recipients."
  return { text: `${fires}, but ${whyUnsent}`, color: 'alert' };
}

/**
 * Compares the reported period with the event's dates. The times are checked before the
 * recipients, so a schedule with both problems shows the one about time.
 */
function whyUnsent(
  { period_start_at, period_end_at }: ProgressReportSchedule,
  { startDate, endDate, hasRecipients }: ReportedEvent,
): string | null {
  // An event can move while its reports stay. But crews also work on the days before and after an event.
  if (isBefore(period_end_at, startDate) || isBefore(endDate, period_start_at)) {
    // Reached if the period lies wholly outside the event. For an event from March 4 to March 6, a
    // period ending on March 3 meets the first test and one starting on March 7 the second. The
    // wording stays conditional, since such a report can still go out.
    return 'the event is at another time: it only goes out if a crew works then.';
  }
  return hasRecipients ? null : 'nobody gets it: the event has no recipients.';
}
