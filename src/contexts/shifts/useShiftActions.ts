/*
 * Turns a tap on a shift into the questions, screens and server requests that belong to it. A step
 * checks what it can on the phone, gets a position if it needs one, asks the provider, and then
 * sends the change through `useShiftRoad`. Where the provider owes a reason or a wrap-up, the step
 * ends early and hands the matter to another screen, with the position if it has one. Slow work
 * goes through `runBusy`, whose null tells a step to stop without a word. What would be left
 * behind is settled by `useMayLeave`, which a check-out asks before its first step and again just
 * before sending.
 */
import { useNavigation } from '@react-navigation/native';
import { CHECK_IN_TOO_EARLY_MESSAGE } from '@sentrova/api';

import type { ActionFailure } from '@/api/shifts/actions';
import { earlyCheckOutMinutes, isPastCheckOut, lateCheckInMinutes } from '@/api/shifts/schedule';
import { needsWrapUp, type Shift } from '@/api/shifts/shift';
import { isTooEarlyToCheckIn } from '@/api/shifts/timing';
import type { OnMyWayChoice } from '@/api/shifts/travel';
import { formatDuration } from '@/api/timesheets/duration';
import { missedCheckOutOf } from '@/api/timesheets/missedCheckOut';
import { runsOnWithoutShift } from '@/api/timesheets/offTime';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { explainError, ONLY_LOOKING_SENTENCE } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { showAlert } from '@/services/alert';
import { ask } from '@/services/ask';
import { registerArrivalFence } from '@/services/location/arrivalFence';
import { NEEDED } from '@/services/location/hindrance';
import { findHindrance } from '@/services/location/positionUpdates';
import { getRequiredLocation, type LocationFix } from '@/services/location/requiredLocation';
import { serverTime } from '@/services/serverClock';
import { whoAsks } from '@/services/supabaseData';
import { mayChange } from '@/services/viewedPerson';

import { useShift } from './ShiftProvider';
import { useMayLeave } from './useMayLeave';
import { checkedOutFrom, endOfHours, useShiftRoad } from './useShiftRoad';

type Place = 'card' | 'page';

/** The texts that differ between a shift's card and its page. */
const WORDS = {
  card: {
    notSetOut: 'Failed to update status',
    noMissedCheckOut: 'Could not start a missed check-out. Please try again.',
    askCheckOut: () => 'Are you sure you want to check out? This will end your timesheet.',
    checkOutUnreachable: 'Failed to check out',
  },
  page: {
    notSetOut: 'Failed to update status. Please try again.',
    noMissedCheckOut: 'Could not start a late check-out. Please try again.',
    askCheckOut: ({ eventName }: Shift) => `Check out from ${eventName}?\n\nThis will end your timesheet.`,
    checkOutUnreachable: 'Check-out failed. Please try again.',
  },
} satisfies Record<Place, unknown>;

/**
 * Used for check-in and undo, through `sentenceFor`. A failed check-out has wordings of its own in
 * `WORDS`.
 */
const UNREACHABLE = 'Unable to reach the server. Check your connection and try again.';
/** On its page, a shift counts as over only a minute after its end. */
const PAGE_LEEWAY_MS = 60_000;

/**
 * Leads the provider through a shift, from its card or its page. The page asks more: it refuses a check-in hours ahead, and
 * asks why somebody leaves early. The functions tell the provider what has failed, and don't throw. Except for `confirm`,
 * only one runs at a time. `openCharts` is the last known number of open charts, in case the server can't count them now.
 */
export function useShiftActions(shift: Shift | null, place: Place, openCharts = 0) {
  const navigation = useNavigation();
  const { confirmShift } = useShift();
  const road = useShiftRoad();
  const mayLeave = useMayLeave();
  // `isBusy` keeps the value of the render in which a function was made. So `undoCheckIn` can call
  // `checkOut` after tasks of its own without being turned away by the check at its start.
  const [isBusy, runAlone] = useOneAtATime();
  const [isConfirming, runConfirming] = useOneAtATime();
  const words = WORDS[place];
  const isPage = place === 'page';

  /**
   * Runs one task at a time. If the user has signed out before it ends, its result is dropped: the next user hasn't asked
   * for it.
   */
  async function runBusy<Result>(task: () => Promise<Result>): Promise<Result | null> {
    // Taken before the task starts, since the user may change at any time while it runs.
    const asker = whoAsks();
    try {
      const result = await runAlone(task);
      return whoAsks() === asker ? result : null;
    } catch (error) {
      // An error is dropped as well, or the next user would get an alert about something they
      // never did.
      if (whoAsks() === asker) throw error;
      return null;
    }
  }

  async function confirm(): Promise<void> {
    const isTaken = shift && (await runConfirming(() => confirmShift(shift.shiftId)));
    // Compared with false, since null means that there was no shift or no result, and then nothing
    // is told.
    if (isTaken === false) {
      showAlert('Error', mayChange() ? 'Failed to confirm shift. Please try again.' : ONLY_LOOKING_SENTENCE);
    }
    if (isTaken === 'moved') {
      showAlert('This shift has new times', 'Check them, then confirm again if you can make it.');
    }
  }

  async function setOut(choice: OnMyWayChoice): Promise<void> {
    const result = shift && (await runBusy(() => road.setOut(shift.shiftId, choice)));
    if (result?.success === false) showAlert('Error', result.error ?? words.notSetOut);
    else if (result && choice.arrivalReminder) await remindOnArrivalAt(shift);
  }

  async function checkIn(): Promise<void> {
    // A second tap while a step is running does nothing.
    if (!shift || isBusy) return;
    // The card has no such check. It sends the check-in, and the server may answer that a reason
    // is needed.
    if (isPage && isTooEarlyToCheckIn(shift)) {
      showAlert('Check-in not open yet', CHECK_IN_TOO_EARLY_MESSAGE);
      return;
    }
    const fix = await runBusy(() => getRequiredLocation('check in'));
    if (!fix) return;
    const { shiftId, eventName } = shift;
    const minutesOffSchedule = lateCheckInMinutes(shift);
    if (minutesOffSchedule !== null) {
      // Nothing is sent for a late check-in here. The reason screen gets the position and the
      // minutes, so it needn't locate again.
      const late = { kind: 'late_check_in' as const, shiftId, minutesOffSchedule };
      navigation.navigate('OffScheduleReason', { ...late, ...paramsOf(fix) });
      return;
    }
    const question = `Check in to ${eventName}?\n\nThis will start your timesheet.`;
    if (isPage && !(await ask('Check In', question, { yes: 'Check In' }))) return;

    const result = await runBusy(() => road.checkIn(shiftId, fix));
    if (!result) return;
    if (!result.success) {
      tellCheckInFailure(result, shiftId, fix);
    } else if (!isPage && navigation.isFocused()) {
      // The card opens the event page only if the provider is still on its screen. `shift` is from
      // before the check-in and would show them as not checked in, so the new status, start and
      // timesheet are put into a copy.
      const { clockInTime, timesheetId } = result;
      const checkedIn: Shift = { ...shift, status: 'checked_in', clockInTime, timesheetId };
      navigation.navigate('EventPage', { shiftId, shift: checkedIn });
    }
  }

  function tellCheckInFailure(failure: ActionFailure, shiftId: string, fix: LocationFix): void {
    const { error, errorCode, errorDetails } = failure;
    if (errorCode === 'early_reason_required') {
      // The details come from the server in no fixed form. If the minutes aren't a number, the
      // reason screen opens with 0.
      const minutes = errorDetails?.minutes_until_start;
      const minutesUntilStart = typeof minutes === 'number' ? minutes : 0;
      navigation.navigate('EarlyCheckInReason', { shiftId, minutesUntilStart, ...paramsOf(fix) });
    } else if (isPage && errorCode === 'too_early') {
      showAlert('Check-in not open yet', error ?? CHECK_IN_TOO_EARLY_MESSAGE);
    } else {
      const refused = "Check-in didn't save to the server. Please try again.";
      showAlert('Check-In Failed', sentenceFor(failure, refused));
    }
  }

  async function undoCheckIn(): Promise<void> {
    if (!shift || isBusy) return;
    const lost = await runBusy(() => lostByUndoing(shift));
    // Null means that there is no result to go on with. 0 is a valid answer, namely that no work
    // is lost, so a plain check for a falsy value would end the undo for good.
    if (lost === null) return;
    const answer = await askToUndo(lost);
    // They have just chosen the check-out by its button, so the general question is skipped. The
    // checks on calls, charts and equipment still run.
    if (answer === 'check out') return checkOut({ isSure: true });
    // With `isUndone`, a call of the unit is the only thing asked about. Charts, patients and
    // equipment are left out.
    if (answer !== 'undo' || !(await runBusy(() => mayLeave({ isUndone: true })))) return;
    const result = await runBusy(() => road.undoCheckIn(shift));
    if (!result || result.success) return;
    if (result.errorCode === 'timesheet_locked') {
      showAlert('Can’t undo', result.error ?? 'This check-in is already in review and can’t be undone.');
    } else {
      showAlert('Undo failed', sentenceFor(result, 'Could not undo the check-in. Please try again.'));
    }
  }

  async function checkOut({ isSure = false } = {}): Promise<void> {
    if (!shift || isBusy) return;
    // `hasLeft` reads this variable each time it is called. While it is true, a page out of focus
    // means that the provider has left. It is set again after the first questions: if another
    // screen already lies on top by then, `hasLeft` stays false from there on and the check-out
    // continues.
    let wasHere = true;
    // A provider who goes to another screen before they have confirmed the check-out isn't called back to it.
    const hasLeft = () => wasHere && !navigation.isFocused();
    const { shiftId, eventId, eventName, timesheetId } = shift;
    if (!(await runBusy(() => mayLeave({ openCharts, hasLeft })))) return;
    // A link may have opened another screen beneath the question.
    wasHere = navigation.isFocused();
    // Comes before the check for a missed end and before locating, so a shift with a wrap-up goes
    // to that screen even when it is over.
    if (needsWrapUp(shift)) {
      navigation.navigate('ShiftWrapUp', { shiftId, eventId, isLeaving: true });
      return;
    }
    // If the shift ended 30 seconds ago, the card already opens the missed check-out, while the
    // page goes on with a normal one.
    if (isPastCheckOut(shift, isPage ? PAGE_LEEWAY_MS : 0)) {
      await openMissedCheckOut(
        shift,
        (error) => showAlert('Check-out unavailable', explainError(error, words.noMissedCheckOut)),
        hasLeft,
      );
      return;
    }
    // Null on the card, and on the page when they don't count as early. Whoever is early skips the
    // question below, since the reason screen takes its place.
    const minutesOffSchedule = isPage ? earlyCheckOutMinutes(shift) : null;
    if (minutesOffSchedule === null && !isSure && !(await wantsToCheckOut(shift))) return;
    const fix = await runBusy(() => getRequiredLocation('check out'));
    if (!fix) return;
    if (minutesOffSchedule !== null) {
      // Someone who is early has confirmed nothing yet, so they may still walk away while the
      // phone is locating.
      if (hasLeft()) return;
      const early = { kind: 'early_check_out' as const, shiftId, minutesOffSchedule, timesheetId };
      navigation.navigate('OffScheduleReason', { ...early, ...paramsOf(fix) });
      return;
    }
    // The provider's unit may have been sent to a call since.
    if (!(await runBusy(() => mayLeave({ openCharts })))) return;
    // `shiftId` and `timesheetId` were taken at the tap, so the request ends the hours the
    // provider was asked about, even if the active shift has changed meanwhile.
    const result = await runBusy(() => road.checkOut(shiftId, fix, timesheetId));
    if (!result) return;
    if (result.success) {
      // Empty when there is nothing special to say about the end. The card then stays silent,
      // while the page confirms each check-out.
      const ended = endOfHours(result, shift.timeZone);
      if (!isPage) {
        if (ended) showAlert('Checked Out', ended);
        return;
      }
      const message = checkedOutFrom(eventName, ended);
      const showHours = () => navigation.navigate('MyTimesheets');
      showAlert('Checked Out', message, [{ text: 'OK', onPress: showHours }]);
    } else if (result.errorCode === 'nudge_active') {
      // The server wants the late check-out instead. The provider has confirmed by now, so the
      // screen opens wherever they are, and if it can't be prepared they see the server's
      // sentence.
      await openMissedCheckOut(shift, () =>
        showAlert('Late check-out', result.error ?? 'Please use the late-checkout prompt.'),
      );
    } else if (result.errorCode === 'unreachable') {
      showAlert('Error', words.checkOutUnreachable);
    } else {
      showAlert('Check-out failed', result.error ?? 'Please try again.');
    }
  }

  const wantsToCheckOut = (shift: Shift) =>
    ask('Check Out', words.askCheckOut(shift), { yes: 'Check Out', isDestructive: true });

  async function openMissedCheckOut(
    shift: Shift,
    tell: (error: unknown) => void,
    isDropped = () => false,
  ): Promise<void> {
    try {
      // Without params no screen opens and nothing is told. An error goes to `tell`, so each
      // caller chooses its own alert, unless the provider has left.
      const params = await runBusy(() => missedCheckOutOf(shift));
      if (params && !isDropped()) navigation.navigate('MissedCheckOut', params);
    } catch (error) {
      if (!isDropped()) tell(error);
    }
  }

  return { isBusy, isConfirming, confirm, setOut, checkIn, undoCheckIn, checkOut };
}

/** After this long a check-in is hardly a mistake, and undoing it would delete work. */
const WORKED_MS = 30 * 60_000;

/** How much work is lost if the check-in is undone, in milliseconds. Less than `WORKED_MS` counts as none. */
async function lostByUndoing({ shiftId, clockInTime }: Shift): Promise<number> {
  // Measured by the server's time, since a phone whose clock is three hours ahead would turn a
  // check-in of just now into lost work. Without a start, or with one in the future, nothing
  // counts as worked.
  const worked = clockInTime ? serverTime() - Date.parse(clockInTime) : 0;
  if (worked < WORKED_MS) return 0;
  const runsOn = withTimeLimit(runsOnWithoutShift(shiftId), 3_000, 'whose hours these are');
  // Hours that run on without the shift aren't lost. If that can't be learned within three
  // seconds, the work counts as lost: a needless warning is better than deleted hours without one.
  return (await runsOn.catch(() => false)) ? 0 : worked;
}

function askToUndo(lost: number): Promise<'undo' | 'check out' | null> {
  const question = 'This clears your check-in for this shift. You can check in again when it’s time.';
  const isWork = lost > 0;
  // Cut to whole minutes and passed on in seconds: 19,830,000 ms are 330 full minutes, so 19,800
  // seconds, shown as "5h 30m".
  const hours = formatDuration(Math.floor(lost / 60_000) * 60);
  // Settles when a button is pressed. "Check Out" is offered only if work would be lost.
  return new Promise((resolve) =>
    showAlert(
      'Undo Check-In',
      isWork
        ? `${question}\n\nIt also deletes the ${hours} you have worked so far. To go home, check out.`
        : question,
      [
        { text: 'Cancel', style: 'cancel', onPress: () => resolve(null) },
        ...(isWork ? [{ text: 'Check Out', onPress: () => resolve('check out') }] : []),
        { text: 'Undo Check-In', style: 'destructive', onPress: () => resolve('undo') },
      ],
    ),
  );
}

async function remindOnArrivalAt({ shiftId, eventName, latitude, longitude }: Shift): Promise<void> {
  // Compared with undefined, since 0 is a valid coordinate.
  if (latitude === undefined || longitude === undefined) return;
  const fence = { shiftId, eventName: eventName || 'your shift', latitude, longitude };
  if (await registerArrivalFence(fence)) return;
  // Reached only if the fence couldn't be registered. If no hindrance is found, the missing
  // "Always" permission is assumed, so the provider still learns that no reminder will come.
  const hindrance = (await findHindrance()) ?? 'not always';
  showAlert(
    'Arrival reminder',
    hindrance === 'not always'
      ? "We need 'Always Allow' location access to remind you when you arrive on site. You can enable it in Settings → Privacy → Location."
      : `We need ${NEEDED[hindrance]} to remind you when you arrive on site.`,
  );
}

/**
 * Without a connection, the advice to check it replaces whatever the failure says. Otherwise the
 * failure's own sentence goes before the general one.
 */
function sentenceFor({ errorCode, error }: ActionFailure, refused: string): string {
  return errorCode === 'unreachable' ? UNREACHABLE : (error ?? refused);
}

/**
 * Puts the position into the names that the reason screens take as their params.
 */
const paramsOf = ({ latitude, longitude, accuracy }: LocationFix) => ({
  lat: latitude,
  lng: longitude,
  accuracy,
});
