import { refuse } from '../server/functions/answerPerson';
import type { FunctionCall } from '../server/functions/call';
import { actOnShift, isSameTime, optionalInstant, reasonIn, timesheetOf } from './shifts/shift';

/** Takes the check-in back that the caller sees, as long as nobody reviews its hours. */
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
    // Hours without an end still hang on the check-in, also those of somebody who was deactivated meanwhile.
    if (shift.clock_out || timesheet?.time_end) {
      refuse('timesheet_locked', 'This check-in is already in review and can’t be undone.');
    }
    // Where the shift before ran into this one, only that one's reviewer can ask how long it lasted.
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
