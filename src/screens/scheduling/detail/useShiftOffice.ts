/*
 * Lets a scheduler cancel a shift, clear its check-in or delete it. Each action builds a question
 * from the shift's current values, and the write starts from the question's `then`, inside the
 * `run` that all three share, so one `isBusy` covers them. Failures reach `run` as thrown errors.
 * Deleting isn't returned directly: it is reached through the menu that `showMore` opens.
 */
import { useNavigation } from '@react-navigation/native';

import type { AdminShiftResponse } from '@/api/scheduling/requests/pools';
import type { ActionFailure } from '@/api/shifts/actions';
import type { ScheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { isDraftShift } from '@/api/scheduling/shifts/shiftStatus';
import { deleteShift, updateShift } from '@/api/scheduling/shifts/shiftWrites';
import { useSending } from '@/components/forms/useSending';
import { useShiftRoad } from '@/contexts/shifts/useShiftRoad';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';

import { orShowWhy } from './orShowWhy';
import { isUndecided } from './responses';

/** Actions on a shift that a scheduler can't simply undo. Each asks first, and reports how it went. */
export function useShiftOffice(shift: ScheduledShift, responses: AdminShiftResponse[] = []) {
  const navigation = useNavigation();
  const road = useShiftRoad();
  const { isSending: isBusy, run } = useSending();
  const { shiftId, eventName, providerName, bubbleStatus, clockInTime, timeZone } = shift;
  // Names the shift in the questions, such as "Summer Festival (shift)" when it has no type.
  const named = `${eventName} (${shift.shiftType || 'shift'})`;

  function cancel() {
    // A function and not a started request, so nothing is written before the user confirms. It
    // passes on the status that the shift had at this render as well as the new one.
    const markCancelled = () =>
      updateShift(shiftId, { status: 'Cancelled' }, { status: bubbleStatus }, shift);
    // The question promises a notification only if a provider is named and the shift is no longer
    // a draft.
    const isToldOf = providerName && !isDraftShift({ status: bubbleStatus });
    askFirst(
      'Cancel shift?',
      `This will mark ${named} as Cancelled.` +
        (isToldOf ? ` ${providerName} will be notified per the standard cancellation flow.` : ''),
      {
        yes: 'Cancel shift',
        no: 'Keep shift',
        isDestructive: true,
        then: () =>
          run(() => orShowWhy(sendAgainIfLost(markCancelled)), {
            failureTitle: 'Cancel failed',
            success: () => ['Cancelled', 'The shift has been cancelled.'],
          }),
      },
    );
  }

  function resetCheckIn() {
    askFirst(
      'Reset check-in?',
      `This clears the check-in for ${named} and discards the open timesheet` +
        (clockInTime
          ? `, including all hours since ${formatDateTime24WithTz(clockInTime, timeZone)}. `
          : '. ') +
        `${providerName ?? 'The provider'} can check in again. If a reviewer had already started their hours, those keep running.`,
      {
        yes: 'Reset check-in',
        no: 'Keep check-in',
        isDestructive: true,
        then: () =>
          run(
            async () => {
              const result = await road.undoCheckIn(shift);
              // Comes before the check of the result, so marketplace data is marked as changed
              // after a refusal too. Only a thrown error skips it.
              changed('marketplace');
              // A refusal arrives as a normal result. Without this throw `run` would see the
              // action finish and could report a cleared check-in.
              if (!result.success) throw refusalOf(result);
            },
            {
              failureTitle: 'Reset failed',
              success: () => ['Check-in reset', 'The check-in has been cleared.'],
            },
          ),
      },
    );
  }

  // The question leaves out the parts that don't apply. Without a provider but with two undecided
  // responses, it starts with "2 staff are interested in it." and goes straight on to the warning.
  function remove() {
    askFirst(
      'Delete this shift?',
      [
        providerName && `This shift has an assigned provider (${providerName}).`,
        interestIn(responses),
        "This removes the shift entirely and can't be undone. (To keep the record, use Cancel instead.)",
      ]
        .filter(Boolean)
        .join(' '),
      {
        yes: 'Delete',
        no: 'Keep shift',
        isDestructive: true,
        then: () =>
          run(
            async () => {
              // Must finish first: if it throws, neither the message nor the step back happens,
              // and the user stays on the shift.
              await deleteShift(shiftId, shift);
              showAlert('Shift deleted');
              // A user who has gone to another screen meanwhile stays there.
              if (navigation.isFocused()) navigation.goBack();
            },
            { failureTitle: 'Could not delete shift' },
          ),
      },
    );
  }

  function showMore() {
    showAlert('Shift actions', undefined, [
      { text: 'Delete shift…', style: 'destructive', onPress: remove },
      { text: 'Close', style: 'cancel' },
    ]);
  }

  return { isBusy, cancel, resetCheckIn, showMore };
}

/**
 * Turns a refused reset into an error to throw. A locked timesheet gets its own title and, if the
 * answer has no text, a standard explanation; any other refusal keeps its text and carries its
 * code along.
 */
function refusalOf({ errorCode: code, error }: ActionFailure): Error {
  if (code !== 'timesheet_locked') return Object.assign(new Error(error), { code });
  const message = error || 'This timesheet is already in review or payroll. Contact payroll.';
  return Object.assign(new Error(message), { title: 'Can’t reset' });
}

function interestIn(responses: AdminShiftResponse[]): string | false {
  const { length } = responses.filter(isUndecided);
  // Gives false for zero, which `remove` filters out of its question. One gives "1 staff is
  // interested in it.", three give "3 staff are interested in it."
  return length > 0 && `${length} staff ${length === 1 ? 'is' : 'are'} interested in it.`;
}
