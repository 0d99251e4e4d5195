import {
  CHECK_IN_TOO_EARLY_MESSAGE,
  EARLY_CHECKIN_CEILING_MS,
  EARLY_IN_MS,
  LATE_MS,
  SHIFT_ENGAGEMENT_GRACE_MS,
} from '@sentrova/api/src/shiftRules';

import type { Sql } from '../server/functionBackend';
import { refuse } from '../server/functions/answerPerson';
import type { FunctionCall } from '../server/functions/call';
import {
  actOnOwnShift,
  MINUTE_MS,
  momentOf,
  positionIn,
  reasonIn,
  remark,
  remarkDelay,
  requireOn,
  timesheetOf,
  type ShiftRow,
} from './shifts/shift';

/** Clocks the provider in and opens their timesheet. */
export default function shiftCheckIn(call: FunctionCall) {
  return actOnOwnShift(call, async ({ sql, shift }) => {
    requireOn(shift);
    if (shift.clock_out) {
      refuse(
        'already_checked_out',
        'You have already checked out. If you are still working, ask your scheduler to record the rest.',
      );
    }
    if (!shift.clock_in) return record(call, sql, shift, await arrivalOf(call, sql, shift));
    const begun = await timesheetOf(sql, shift);
    // The office has clocked the provider in, or the server has as their last shift ended. Only a provider's own check-in
    // has a position.
    const isBegunForThem =
      begun?.status === 'In Progress' && begun.check_in_lat === null && call.body.latitude != null;
    if (isBegunForThem) return record(call, sql, shift, momentOf(call, opensAt(shift)));
    // The provider has already checked in. The answer may never have reached their phone, so it is given again.
    return {
      timesheet_id: begun?.id,
      clock_in_time: shift.clock_in,
      ...(await otherWork(sql, shift, shift.clock_in)),
    };
  });
}

/** When the provider came. Fails if they can't check in by themselves at that time. */
async function arrivalOf(call: FunctionCall, sql: Sql, shift: ShiftRow): Promise<Date> {
  const at = momentOf(call, await endOfOtherHours(sql, shift));
  const early = earlyBy(shift, at);
  if (early > EARLY_CHECKIN_CEILING_MS) refuse('too_early', CHECK_IN_TOO_EARLY_MESSAGE);
  if (at.getTime() - (shift.shift_end_date ?? at).getTime() > SHIFT_ENGAGEMENT_GRACE_MS) {
    refuse('too_late', 'This shift is over. Please ask your scheduler to record your hours.');
  }
  if (early > EARLY_IN_MS && !reasonIn(call.body, 'early_check_in_reason')) {
    refuse('early_reason_required', 'Please tell us why you are checking in early.', {
      minutes_until_start: Math.ceil(early / MINUTE_MS),
    });
  }
  return at;
}

async function record({ body }: FunctionCall, sql: Sql, shift: ShiftRow, at: Date) {
  const isBegun = shift.clock_in !== null;
  const step = isBegun ? 'arrive' : 'clock_in';
  const { rows } = await sql.query<{ id: string }>(`select shift_clock.${step}($1, $2, $3, $4) as id`, [
    shift.id,
    at,
    ...positionIn(body),
  ]);
  const timesheetId = rows[0]!.id;
  const early = earlyBy(shift, at);
  if (early > EARLY_IN_MS) {
    const reason = reasonIn(body, 'early_check_in_reason');
    await remark(sql, timesheetId, { flag: 'early_check_in', label: 'Early check-in', reason });
  }
  if (-early >= LATE_MS) {
    // Hours that had begun before the provider's own check-in aren't flagged as late.
    const flag = isBegun ? undefined : 'late_check_in';
    const reason = reasonIn(body, 'late_check_in_reason');
    await remark(sql, timesheetId, { flag, label: 'Late check-in', reason });
  }
  await remarkDelay(sql, timesheetId, at);
  // The provider's other hours may have moved the time of the check-in.
  const clock = await sql.query<ShiftRow>('select clock_in from shifts where id = $1', [shift.id]);
  return {
    timesheet_id: timesheetId,
    clock_in_time: clock.rows[0]!.clock_in,
    ...(await otherWork(sql, shift, shift.clock_in ?? at)),
  };
}

const earlyBy = ({ shift_start_date }: ShiftRow, at: Date) =>
  (shift_start_date ?? at).getTime() - at.getTime();

const opensAt = ({ shift_start_date }: ShiftRow) =>
  new Date((shift_start_date?.getTime() ?? 0) - EARLY_CHECKIN_CEILING_MS);

/**
 * When the provider's last hours ended. A check-in that a phone sends late must be after that, so that nobody is paid twice
 * for the same time.
 */
async function endOfOtherHours(sql: Sql, { provider }: ShiftRow): Promise<Date | undefined> {
  const { rows } = await sql.query<{ ended: Date | null }>('select hours.free_from($1) as ended', [provider]);
  return rows[0]!.ended ?? undefined;
}

/** Office work that a check-in at this moment has ended, and unfinished work, whose end only the provider knows. */
async function otherWork(sql: Sql, { provider }: ShiftRow, at: Date) {
  const { rows } = await sql.query<{ ended_office_work: string | null; unfinished_work: string | null }>(
    `select max(coalesce(task, category, 'Office work')) filter (where type = 'admin' and time_end = $2) as ended_office_work,
       max(hours.summary_of(t)) filter (where time_end is null) as unfinished_work
     from staff.people p join timesheets t on contractor in (p.auth_user_id::text, p.bubble_user_id)
     where p.bubble_user_id = $1 and type in ('admin', 'shift') and source_shift is null
       and status in ('In Progress', 'Pending', 'Submitted')`,
    [provider, at],
  );
  return rows[0]!;
}
