import { refuse } from '../server/functions/answerPerson';
import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import {
  actOnShift,
  MINUTE_MS,
  optionalInstant,
  reasonIn,
  remark,
  requireOn,
  timesheetOf,
} from './shifts/shift';

/** Phones and servers don't agree to the minute. */
const TOLERANCE_MS = 5 * MINUTE_MS;

/** Records for a provider when they began to work, and perhaps when they finished. */
export default function shiftAdminClockIn(call: FunctionCall) {
  return actOnShift(call, async ({ sql, person, shift }) => {
    if (!person.p_scheduling) refuse('forbidden', 'Only schedulers can clock providers in.', {}, 403);
    const { body } = call;
    const clockIn = optionalInstant(body, 'clock_in_time');
    const clockOut = optionalInstant(body, 'clock_out_time');
    if (!clockIn) throw new FunctionFailure(400, 'clock_in_time is required');
    if (Math.max(clockIn.getTime(), clockOut?.getTime() ?? 0) > Date.now() + TOLERANCE_MS) {
      refuse('in_the_future', 'A manual clock-in records work that already happened.');
    }
    if (clockOut && clockOut <= clockIn) refuse('invalid_times', 'The clock-out must be after the clock-in.');
    requireOn(shift);
    if (!shift.provider) refuse('no_provider', 'Nobody is assigned to this shift.');

    const earlier = await timesheetOf(sql, shift);
    if (earlier && earlier.status !== 'In Progress') {
      refuse('timesheet_locked', 'The hours of this shift are already in review or payroll.');
    }
    if (earlier) await sql.query('select shift_clock.take_back($1, null)', [shift.id]);
    const { rows } = await sql.query<{ id: string }>('select shift_clock.clock_in($1, $2) as id', [
      shift.id,
      clockIn,
    ]);
    const timesheetId = rows[0]!.id;
    await remark(sql, timesheetId, {
      flag: 'admin_override',
      label: 'Manual clock-in',
      reason: reasonIn(body, 'note'),
    });
    if (clockOut) await sql.query('select shift_clock.clock_out($1, $2)', [shift.id, clockOut]);
    return { shift_status: clockOut ? 'Completed' : 'In Progress', timesheet_id: timesheetId };
  });
}
