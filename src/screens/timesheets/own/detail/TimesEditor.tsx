/*
 * Lets a provider set the start and end of an entry, or only a missing end. The chosen times live
 * in local state until `save` checks their order and passes `send` to `run`, which reports
 * failures and continues to `then` with the result. A full edit is shown at once in the loaded
 * timesheet, while a late checkout first asks whether the provider may leave and can lead on to
 * the wrap-up screen.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { findMissingWrapUp } from '@/api/timesheets/missedCheckOut';
import { isForgotten } from '@/api/timesheets/missingEnd';
import { editTimesheetTimes, logMissedCheckout } from '@/api/timesheets/own';
import { timesheet } from '@/api/timesheets/reads';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ButtonPair } from '@/components/basics/ButtonPair';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { Dialog } from '@/components/overlays/Dialog';
import { EventTimeRow } from '@/components/editors/EventTimeRow';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useMayLeave } from '@/contexts/shifts/useMayLeave';
import { showAlert } from '@/services/alert';
import { serverTime } from '@/services/serverClock';

interface TimesEditorProps {
  entry: Timesheet;
  /** Whether only the end is missing. */
  isEndOnly?: boolean;
  onClose: () => void;
}

/** Where providers correct their own hours. */
export function TimesEditor({ entry, isEndOnly = false, onClose }: TimesEditorProps) {
  const { id, timeStart, timeEnd, scheduledEnd, eventTimeZone: timeZone } = entry;
  const { navigate } = useNavigation();
  // The initial values are computed once, at mounting. If the entry is loaded again while the
  // dialog is open, the provider's choices stay.
  const [start, setStart] = useState(() => dateOf(timeStart));
  // If the provider forgot the clock, only they know when the work ended. They choose its end from the day of the start.
  const [end, setEnd] = useState(() =>
    dateOf(timeEnd || scheduledEnd || (isForgotten(entry, serverTime()) ? timeStart : null)),
  );
  const { isSending: isSaving, run } = useSending();
  const mayLeave = useMayLeave();

  async function send() {
    if (!isEndOnly) {
      // The duration is derived from the same two dates, so the displayed total matches the new
      // times: 09:00 to 17:30 gives 30600 seconds.
      const times = {
        timeStart: start.toISOString(),
        timeEnd: end.toISOString(),
        durationSeconds: Math.round((end.getTime() - start.getTime()) / 1000),
      };
      // The update function leaves an absent timesheet absent, since spreading the new times alone
      // would make an incomplete one.
      await showAtOnce(
        timesheet(id),
        (known) => known && { ...known, ...times },
        () => editTimesheetTimes(id, start, end),
      );
      return null;
    }
    // Must come before the checkout is logged. If the answer is no, nothing has been sent.
    if (!(await mayLeave({ timesheetId: id }))) return false;
    await logMissedCheckout(id, end);
    // Looked up after the checkout was logged. The result becomes the `wrapUp` argument in `save`,
    // and a falsy one means that the dialog just closes.
    return findMissingWrapUp({ timesheetId: id });
  }

  function save() {
    // Equal times are refused too, so a saved duration is above zero. The check also covers the
    // case where only the end is shown, because `start` still holds the entry's start.
    if (end <= start) return showAlert('Invalid times', 'End time must be after start time.');
    void run(send, {
      failureTitle: 'Error',
      failureMessage: 'Could not update times. Please try again.',
      then(wrapUp) {
        onClose();
        if (wrapUp) navigate('ShiftWrapUp', wrapUp);
      },
    });
  }

  const row = { timeZone, disabled: isSaving };
  return (
    <Dialog title={isEndOnly ? 'Log Checkout Time' : 'Edit Times'} onClose={() => !isSaving && onClose()}>
      <Text color="textSecondary">
        {isEndOnly
          ? 'When did you actually clock out from this shift?'
          : 'Adjust the start and end to match what you actually worked.'}
      </Text>
      <Column gap="sm">
        {!isEndOnly && <EventTimeRow label="Start" value={start} onChange={setStart} {...row} />}
        <EventTimeRow label={isEndOnly ? 'Checkout time' : 'End'} value={end} onChange={setEnd} {...row} />
      </Column>
      <ButtonPair>
        <Button kind="secondary" label="Cancel" disabled={isSaving} onPress={onClose} />
        <Button label="Save" busy={isSaving} onPress={save} />
      </ButtonPair>
    </Dialog>
  );
}

/** The given time, or now if there is none. */
function dateOf(time: string | null): Date {
  return new Date(time || serverTime());
}
