import { refuse } from '../server/functions/answerPerson';
import type { FunctionCall } from '../server/functions/call';
import { actOnShift, reasonIn, timesheetOf } from './shifts/shift';

/** Takes a check-in back, as long as nobody reviews its hours. */
export default function shiftUndoCheckIn(call: FunctionCall) {
  return actOnShift(call, async ({ sql, shift, isOwn }) => {
    const actor = { actor_role: isOwn ? 'provider' : 'scheduler' };
    if (!shift.clock_in) return { shift_status: shift.status, ...actor };
    const timesheet = await timesheetOf(sql, shift);
    if (shift.clock_out || (timesheet && timesheet.status !== 'In Progress')) {
      refuse('timesheet_locked', 'This check-in is already in review and can’t be undone.');
    }
    const { rows } = await sql.query<{ status: string }>(
      `select shift_clock.take_back($1, shift_clock.marked('Check-in undone', $2)) as status`,
      [shift.id, reasonIn(call.body, 'reason')],
    );
    return { shift_status: rows[0]!.status, ...actor };
  });
}
