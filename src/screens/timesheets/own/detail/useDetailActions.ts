/*
 * Provides the four requests behind the detail page's buttons. Each goes through `run`, which
 * records the action's name, sends the request and, after a success, may leave the screen.
 * Withdrawing and reinstating ask for confirmation first, while approving and rejecting start at
 * once, because their sheets have already asked.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';

import { withdrawOwnTimesheet } from '@/api/timesheets/own';
import { timesheet } from '@/api/timesheets/reads';
import { approveTimesheet, reinstateTimesheet, rejectEntry } from '@/api/timesheets/review';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { useSending } from '@/components/forms/useSending';
import { askFirst } from '@/services/ask';
import { changed } from '@/services/data/reads';
import type { TimesheetRoutes } from '@/screens/timesheets/routes';

type Action = 'approve' | 'reject' | 'withdraw' | 'reinstate';

/** The actions for a timesheet. After a failure, the screen stays open for another try. */
export function useDetailActions(queue: TimesheetRoutes['TimesheetDetail']) {
  const navigation = useNavigation<NativeStackNavigationProp<TimesheetRoutes>>();
  const { run: send, isSending } = useSending();
  const [action, setAction] = useState<Action | null>(null);

  // The name is set before sending, so the right button shows progress from the start. It also
  // completes the failure message, so it must read as a verb there.
  function run(action: Action, act: () => Promise<unknown>, leave?: () => void): Promise<boolean> {
    setAction(action);
    return send(act, {
      failureTitle: 'Error',
      failureMessage: `Could not ${action} the timesheet. Please try again.`,
      // A user who has gone to another screen meanwhile stays there.
      then: () => navigation.isFocused() && leave?.(),
    });
  }

  // With ids a, b and c and an index of 0, the screen is replaced by b with an index of 1. At
  // index 2, or without a queue, there is no next id and the user goes back. Replacing instead of
  // pushing means that going back doesn't pass through the timesheets already decided.
  function showNext() {
    const { entryIds = [], queueIndex = 0 } = queue;
    const entryId = entryIds[queueIndex + 1];
    if (entryId) navigation.replace('TimesheetDetail', { entryId, entryIds, queueIndex: queueIndex + 1 });
    else navigation.goBack();
  }

  // The name stays in `action` after a request ends, so `isSending` decides whether it counts.
  return {
    running: isSending ? action : null,
    approve: (entry: Timesheet) =>
      run(
        'approve',
        () =>
          approveTimesheet(entry.id, entry).catch((error: unknown) => {
            // The approval may have failed because somebody has corrected the hours, so they are loaded again.
            changed(...timesheet(entry.id).name);
            // Thrown again so that `send` still sees a failure. Otherwise it would count as a
            // success and move on to the next timesheet.
            throw error;
          }),
        showNext,
      ),
    reject: (entry: Timesheet, reason: string) =>
      run('reject', () => rejectEntry(entry, reason), navigation.goBack),
    withdraw: ({ id }: Timesheet) =>
      askFirst(
        'Withdraw submission?',
        'This will remove the timesheet from the review queue. You can submit a new one later.',
        {
          yes: 'Withdraw',
          isDestructive: true,
          then: () => run('withdraw', () => withdrawOwnTimesheet(id), navigation.goBack),
        },
      ),
    // Passes no way to leave, so the user stays on the reinstated timesheet.
    reinstate: ({ id }: Timesheet) =>
      askFirst(
        'Reinstate timesheet?',
        'This undoes the rejection and returns the timesheet to the review queue so it can be re-reviewed.',
        { yes: 'Reinstate', then: () => run('reinstate', () => reinstateTimesheet(id)) },
      ),
  };
}

export type DetailActions = ReturnType<typeof useDetailActions>;
