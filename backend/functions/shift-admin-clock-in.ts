import { refuse } from '../server/functions/answerPerson';
import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import {
  actOnShift,
  correctsAttendance,
  MINUTE_MS,
  optionalInstant,
  reasonIn,
  remark,
  requireOn,
} from './shifts/shift';

/** The clocks of phones and servers may differ by some minutes. */
const TOLERANCE_MS = 5 * MINUTE_MS;

/** Longer hours can't be entered here. */
const LONGEST_MS = 7 * 24 * 60 * MINUTE_MS;

/** Records for a provider when they began to work, and perhaps when they finished. */
export default function shiftAdminClockIn(call: FunctionCall) {
  return actOnShift(call, async ({ sql, person, shift, isOwn }) => {
    if (!correctsAttendance(person)) {
      refuse('forbidden', 'You can’t clock providers in.', {}, 403);
    }
    if (isOwn) refuse('forbidden', "You can't enter your own hours here.", {}, 403);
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
      refuse('changed', 'This shift has since gone to somebody else. Check it again.');
    }

    if (shift.clock_in) {
      const { rows } = await sql.query<{ time: string }>(
        "select clock_time(clock_in, coalesce(event_zone(event), 'UTC'), true) as time from shifts where id = $1",
        [shift.id],
      );
      const resetOr = shift.clock_out ? '' : 'tap "Reset Check-In" on their shift first, or ';
      refuse(
        'already_clocked_in',
        `The provider was already clocked in at ${rows[0]!.time}. To correct that, ${resetOr}edit the timesheet.`,
      );
    }
    const { rows } = await sql.query<{ id: string }>('select shift_clock.work($1, $2, $3) as id', [
      shift.id,
      clockIn,
      clockOut,
    ]);
    const timesheetId = rows[0]!.id;
    // The provider's other running hours have been ended by now where they had to be, so only a real overlap is refused.
    await sql.query(
      'select hours.must_be_new(t.contractor, hours.taken(t), t.id) from timesheets t where t.id = $1',
      [timesheetId],
    );
    await remark(sql, timesheetId, {
      flag: 'admin_override',
      label: 'Manual clock-in',
      reason: reasonIn(body, 'note'),
    });
    return { shift_status: clockOut ? 'Completed' : 'In Progress', timesheet_id: timesheetId };
  });
}
