import { refuse } from '../server/functions/answerPerson';
import type { FunctionCall } from '../server/functions/call';
import { actOnShift, isSameTime, optionalInstant, reasonIn, timesheetOf } from './shifts/shift';

/** Undoes the check-in that the caller sees, unless its hours are already in review. */
export default function shiftUndoCheckIn(call: FunctionCall) {
  return actOnShift(call, async ({ sql, shift, isOwn }) => {
    const actor = { actor_role: isOwn ? 'provider' : 'scheduler' };
    if (!shift.clock_in) return { shift_status: shift.status, ...actor };
    const seenProvider = call.body.seen_provider ?? shift.provider;
    const seenClockIn = optionalInstant(call.body, 'seen_clock_in') ?? shift.clock_in;
    if (seenProvider !== shift.provider || !isSameTime(seenClockIn, shift.clock_in)) {
      refuse('changed', 'This check-in has since changed. Check the shift again.');
    }
    const timesheet = await timesheetOf(sql, shift);
    // Hours without an end can be undone with the check-in, even if the provider has been deactivated since.
    if (shift.clock_out || timesheet?.time_end) {
      refuse('timesheet_locked', 'This check-in is already in review and can’t be undone.');
    }
    // If the server checked the provider in as their last shift ended, nobody knows any more when that one ended. Its
    // reviewer has to ask.
    await sql.query(
      `select shift_clock.remark((shift_clock.timesheet_of(s)).id, null, null, $2)
       from shift_rollover_pending q join shifts s on s.bubble_id = q.prev_shift_id
       where q.next_shift_id = $1 and q.status = 'awaiting_confirm'`,
      [shift.bubble_id, 'The next shift started automatically. Ask when they finished this one.'],
    );
    const { rows } = await sql.query<{ status: string }>(
      `select shift_clock.take_back($1, shift_clock.marked('Check-in undone', $2)) as status`,
      [shift.id, reasonIn(call.body, 'reason')],
    );
    return { shift_status: rows[0]!.status, ...actor };
  });
}
