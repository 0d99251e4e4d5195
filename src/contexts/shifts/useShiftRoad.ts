import { useMemo } from 'react';

import {
  checkInToShift,
  checkOutFromShift,
  markEnRoute,
  submitShiftWrapUp,
  undoCheckIn,
  type ActionResult,
  type CheckedIn,
} from '@/api/shifts/actions';
import type { Shift } from '@/api/shifts/shift';
import { fetchShiftClockStatus, type ShiftClockStatus } from '@/api/shifts/queries';
import { isEndInQuestion } from '@/api/shifts/rollovers';
import { arrivalIn, type OnMyWayChoice } from '@/api/shifts/travel';
import { formatTime24WithTz } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { clearArrivalFence } from '@/services/location/arrivalFence';
import type { LocationFix } from '@/services/location/requiredLocation';
import { isUnanswered, lookBeforeTelling } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { serverNow, serverTime } from '@/services/serverClock';

import { useShift } from './ShiftProvider';

interface CheckedOut {
  clockOutTime: string;
  /** Whether the hours had already ended before this check-out. */
  wasOut?: boolean;
}

/** What to tell a provider whose hours ended at another time than they left. */
export const otherEndOfHours = (end: string, timeZone: string | null | undefined) =>
  `Your hours ended at ${formatTime24WithTz(end, timeZone)}. If that isn't right, a reviewer has to correct it.`;

export const endOfHours = ({ clockOutTime, wasOut }: CheckedOut, timeZone: string | null | undefined) =>
  wasOut ? otherEndOfHours(clockOutTime, timeZone) : null;

export const checkedOutFrom = (eventName: string, ended: string | null) =>
  `You've checked out from ${eventName}.\n\n${['Your timesheet has ended.', ended].filter(Boolean).join(' ')}`;

/** Two times that are closer than this count as the same, since the phone's clock and the server's differ a little. */
export const SAME_TIME_MS = 60_000;

/**
 * What a provider does with a shift. What the server has taken shows everywhere at once. The functions return a failure and
 * never throw.
 */
export interface ShiftRoad {
  setOut(shiftId: string, choice: OnMyWayChoice): Promise<ActionResult>;
  checkIn(
    shiftId: string,
    fix: LocationFix,
    reasons?: { earlyCheckInReason?: string; lateCheckInReason?: string },
  ): Promise<ActionResult<{ clockInTime: string; timesheetId?: string }>>;
  undoCheckIn(shift: Pick<Shift, 'shiftId' | 'providerId' | 'clockInTime'>): Promise<ActionResult>;
  checkOut(
    shiftId: string,
    fix: LocationFix,
    timesheetId?: string,
    reasons?: { lateCheckOutReason?: string; earlyCheckOutReason?: string },
  ): Promise<ActionResult<CheckedOut>>;
  wrapUp(shiftId: string, report: { notes: string | null; releasedBy: string }): Promise<ActionResult>;
}

type UpdateShift = (shiftId: string, changes: Partial<Shift>) => void;

export function useShiftRoad(): ShiftRoad {
  const { updateShift } = useShift();
  return useMemo(() => createShiftRoad(updateShift), [updateShift]);
}

function tellOfOtherWork(answer: ActionResult<CheckedIn>): void {
  if (!answer.success) return;
  const { endedOfficeWork, unfinishedWork } = answer;
  if (endedOfficeWork) {
    showAlert('Office Work Ended', `Your timesheet “${endedOfficeWork}” ended with this check-in.`);
  } else if (unfinishedWork) {
    showAlert(
      'When Did You Finish?',
      `This has no end time yet: ${unfinishedWork}. Enter it in My Timesheets.`,
    );
  }
}

function createShiftRoad(updateShift: UpdateShift): ShiftRoad {
  async function show<Fields>(
    shiftId: string,
    action: Promise<ActionResult<Fields>>,
    changesOf: (answer: Fields) => Partial<Shift>,
    /** If the answer got lost: whether the shift's clock times show that the action was done. */
    isDone: (clock: ShiftClockStatus) => Fields | null | Promise<Fields | null> = () => null,
  ): Promise<ActionResult<Fields>> {
    const answer = await action;
    const found =
      isUnanswered(answer) &&
      (await lookBeforeTelling(answer, async () => {
        const clock = await fetchShiftClockStatus(shiftId);
        return clock && isDone(clock);
      }));
    const result = found ? { success: true as const, ...found } : answer;
    if (result.success) {
      updateShift(shiftId, changesOf(result));
      changed('shifts');
      changed('timesheets');
    }
    return result;
  }

  return {
    setOut(shiftId, { etaMinutes, shareEta }) {
      const arrival = shareEta ? { etaMinutes, eta: arrivalIn(etaMinutes) } : undefined;
      return show(
        shiftId,
        markEnRoute(shiftId, arrival),
        () => ({
          status: 'in_route',
          inRoute: true,
          enrouteTime: serverNow(),
          eta: arrival?.eta,
          etaMinutes: arrival?.etaMinutes,
        }),
        ({ status }) => (status === 'in_route' ? {} : null),
      );
    },

    async checkIn(shiftId, fix, reasons) {
      const result = await show<CheckedIn>(
        shiftId,
        checkInToShift(shiftId, fix, reasons),
        ({ clockInTime, timesheetId }) => {
          void clearArrivalFence();
          return { status: 'checked_in', bubbleStatus: 'In Progress', clockInTime, timesheetId };
        },
        ({ clockIn }) => (clockIn ? { clockInTime: clockIn } : null),
      );
      tellOfOtherWork(result);
      return result;
    },

    undoCheckIn({ shiftId, ...seen }) {
      return show(
        shiftId,
        undoCheckIn(shiftId, undefined, seen),
        ({ shiftStatus }) => ({
          status: 'not_checked_in',
          ...(shiftStatus && { bubbleStatus: shiftStatus }),
          inRoute: false,
          clockInTime: undefined,
          enrouteTime: undefined,
          eta: undefined,
          etaMinutes: undefined,
          timesheetId: undefined,
        }),
        ({ clockIn }) => (clockIn ? null : {}),
      );
    },

    async checkOut(shiftId, fix, timesheetId, reasons) {
      const leftAt = serverTime();
      const result = await show(
        shiftId,
        checkOutFromShift(shiftId, fix, timesheetId, reasons),
        ({ clockOutTime }) => ({ status: 'checked_out', bubbleStatus: 'Completed', clockOutTime }),
        async ({ clockOut }) =>
          clockOut && !(await isEndInQuestion(shiftId)) ? { clockOutTime: clockOut } : null,
      );
      if (!result.success) return result;
      return { ...result, wasOut: Date.parse(result.clockOutTime) < leftAt - SAME_TIME_MS };
    },

    async wrapUp(shiftId, report) {
      const result = await submitShiftWrapUp(shiftId, report);
      if (!result.success) return { ...result, errorCode: 'not_saved' };
      updateShift(shiftId, {
        wrapUpCompleted: true,
        wrapUpNotes: report.notes,
        wrapUpReleasedBy: report.releasedBy,
        wrapUpSubmittedAt: result.submittedAt,
      });
      return { success: true };
    },
  };
}
