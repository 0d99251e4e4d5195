import { EARLY_OUT_MS, LATE_MS } from '@sentrova/api/src/shiftRules';

import { refuse } from '../server/functions/answerPerson';
import type { FunctionCall } from '../server/functions/call';
import {
  actOnOwnShift,
  momentOf,
  positionIn,
  reasonIn,
  remark,
  remarkDelay,
  timesheetOf,
  type ShiftRow,
} from './shifts/shift';

/** Clocks the provider out and hands their timesheet in for review. */
export default function shiftCheckOut(call: FunctionCall) {
  return actOnOwnShift(call, async ({ sql, shift }) => {
    if (!shift.clock_in) refuse('not_checked_in', 'You are not checked in to this shift.');
    const { body } = call;
    // A scheduler may have moved the check-in to after this check-out, so the provider's own check-in counts if it was
    // earlier.
    const hours = await timesheetOf(sql, shift);
    const came = hours?.actual_time_start ?? shift.clock_in;
    const at = momentOf(call, came < shift.clock_in ? came : shift.clock_in);
    if (shift.clock_out) {
      // The provider may be sending an earlier check-out again because they got no answer. But if the server has ended the
      // shift to check them in to the next one, this is their real check-out.
      const { rows: taken } = await sql.query<{ ended: Date }>(
        `select shift_clock.leave_instead(id, $2, $3) as ended from shift_rollover_pending
         where prev_shift_id = $1 and status = 'awaiting_confirm'`,
        [
          shift.bubble_id,
          at,
          reasonIn(body, 'early_check_out_reason') || reasonIn(body, 'late_check_out_reason'),
        ],
      );
      if (hours && taken.length > 0) await remarkDelay(sql, hours.id, at);
      return { clock_out_time: taken[0]?.ended ?? shift.clock_out };
    }
    if (isNudged(shift, at)) {
      refuse('nudge_active', 'Your shift has ended. Please tell us when you actually finished.');
    }

    const { rows } = await sql.query<{ id: string }>('select shift_clock.clock_out($1, $2, $3, $4) as id', [
      shift.id,
      at,
      ...positionIn(body),
    ]);
    const timesheetId = rows[0]!.id;
    const pastEnd = at.getTime() - (shift.shift_end_date ?? at).getTime();
    if (pastEnd < -EARLY_OUT_MS) {
      const reason = reasonIn(body, 'early_check_out_reason');
      await remark(sql, timesheetId, { flag: 'early_check_out', label: 'Early check-out', reason });
    }
    if (pastEnd >= LATE_MS) {
      const reason = reasonIn(body, 'late_check_out_reason');
      await remark(sql, timesheetId, { flag: 'late_check_out', label: 'Late check-out', reason });
    }
    await remarkDelay(sql, timesheetId, at);
    return { clock_out_time: at };
  });
}

/**
 * Whether the provider has been reminded that the shift is still open. This stays true after they say that they work on, as
 * some say so only to enter a later end.
 */
function isNudged({ last_nudged_at }: ShiftRow, at: Date): boolean {
  return last_nudged_at !== null && last_nudged_at <= at;
}
