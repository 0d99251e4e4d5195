import { refuse } from '../server/functions/answerPerson';
import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import {
  actOnShift,
  correctsAttendance,
  isSameTime,
  MINUTE_MS,
  optionalInstant,
  reasonIn,
  remark,
  requireOn,
  timesheetOf,
} from './shifts/shift';

/** Phones and servers don't agree to the minute. */
const TOLERANCE_MS = 5 * MINUTE_MS;

/** As long as a timesheet can be. */
const LONGEST_MS = 7 * 24 * 60 * MINUTE_MS;

/** Records for a provider when they began to work, and perhaps when they finished. */
export default function shiftAdminClockIn(call: FunctionCall) {
  return actOnShift(call, async ({ sql, person, shift, isOwn }) => {
    if (!correctsAttendance(person)) {
      refuse('forbidden', 'You can’t clock providers in.', {}, 403);
    }
    if (isOwn) refuse('forbidden', 'Your own hours are for somebody else to enter.', {}, 403);
    const { body } = call;
    const clockIn = optionalInstant(body, 'clock_in_time');
    const clockOut = optionalInstant(body, 'clock_out_time');
    if (!clockIn) throw new FunctionFailure(400, 'clock_in_time is required');
    if (Math.max(clockIn.getTime(), clockOut?.getTime() ?? 0) > Date.now() + TOLERANCE_MS) {
      refuse('in_the_future', 'A manual clock-in records work that already happened.');
    }
    if (clockOut && clockOut <= clockIn) refuse('invalid_times', 'The clock-out must be after the clock-in.');
    if ((clockOut?.getTime() ?? Date.now()) - clockIn.getTime() > LONGEST_MS) {
      refuse('invalid_times', 'These hours are longer than a week. Enter when the work ended.');
    }
    requireOn(shift);
    if (!shift.provider) refuse('no_provider', 'Nobody is assigned to this shift.');
    if ((body.seen_provider ?? shift.provider) !== shift.provider) {
      refuse('changed', 'This shift has gone to somebody else since. Look at it again.');
    }

    const earlier = await timesheetOf(sql, shift);
    // Hours that a reviewer had begun may have begun earlier. Only the provider's own check-in has a place.
    const enteredStart = earlier?.check_in_lat == null ? earlier?.actual_time_start : null;
    const isSameStart = [shift.clock_in, enteredStart].some((time) => isSameTime(time, clockIn));
    if (earlier && isSameStart && isSameTime(shift.clock_out, clockOut)) {
      // The phone repeats what it got no answer to.
      return { shift_status: shift.status, timesheet_id: earlier.id };
    }
    if (earlier?.status === 'Rejected') {
      refuse(
        'timesheet_locked',
        'The hours of this shift were rejected. Open its timesheet and tap "Reinstate" to edit them.',
      );
    }
    if (earlier && earlier.status !== 'In Progress') {
      refuse('timesheet_locked', 'The hours of this shift are already in review or payroll.');
    }
    const cameBefore = earlier?.check_in_lat != null && (clockOut || earlier.actual_time_start! < clockIn);
    if (cameBefore && body.seen_clock_in === null) {
      refuse(
        'changed',
        'The provider has checked in meanwhile. If that was a mistake, open their shift and tap "Reset Check-In" first.',
      );
    }
    if (earlier) {
      await sql.query(
        `update timesheets set status = 'Discarded', time_end = coalesce(time_end, now()), updated_at = now()
         where id = $1`,
        [earlier.id],
      );
    }
    const { rows } = await sql.query<{ id: string }>('select shift_clock.work($1, $2, $3) as id', [
      shift.id,
      clockIn,
      clockOut,
    ]);
    const timesheetId = rows[0]!.id;
    // Running clocks have given way by now.
    await sql.query(
      `select hours.must_be_new(t.contractor,
         hours.taken(t) - hours.span((select time_start from timesheets where id = $2), null), t.id)
       from timesheets t where t.id = $1`,
      [timesheetId, earlier?.id],
    );
    // The provider may have checked in at this very moment: when and where that was, and what they wrote, stays.
    await sql.query(
      `update timesheets t set check_in_lat = own.check_in_lat, check_in_long = own.check_in_long, notes = own.notes,
         actual_time_start = case when own.check_in_lat is null then t.actual_time_start else own.actual_time_start end
       from timesheets own where t.id = $1 and own.id = $2`,
      [timesheetId, earlier?.id],
    );
    await remark(sql, timesheetId, {
      flag: 'admin_override',
      label: 'Manual clock-in',
      reason: reasonIn(body, 'note'),
    });
    return { shift_status: clockOut ? 'Completed' : 'In Progress', timesheet_id: timesheetId };
  });
}
