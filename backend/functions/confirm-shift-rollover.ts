import { answerPerson, refuse, type Person } from '../server/functions/answerPerson';
import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { optionalInstant, positionIn, reasonIn } from './shifts/shift';

interface Rollover {
  id: string;
  status: string;
  next_shift: string;
  provider: string | null;
  clock_in: Date | null;
  clock_out: Date | null;
}

const ANSWERS: Record<string, string> = { confirm: 'confirmed', reject: 'rejected' };

/**
 * The server has checked a provider in to their next shift. Here they confirm that they are on site, or reject the check-in.
 */
export default function confirmShiftRollover(call: FunctionCall) {
  return answerPerson(call, async (sql, person) => {
    const { body } = call;
    const answer = ANSWERS[textIn(body, 'action')];
    if (!answer) throw new FunctionFailure(400, 'action must be confirm or reject');
    const named = [textIn(body, 'rolloverId'), person.id];
    // The earlier shift is locked first, as a check-out that runs at the same moment does.
    await sql.query(
      `select from shifts where bubble_id in (
         select unnest(array[prev_shift_id, next_shift_id]) from shift_rollover_pending
         where id::text = $1 and user_id = $2
       ) order by shift_start_date for no key update`,
      named,
    );
    const { rows } = await sql.query<Rollover>(
      `select r.id, r.status, s.id as next_shift, s.provider, s.clock_in, s.clock_out
       from shift_rollover_pending r join shifts s on s.bubble_id = r.next_shift_id
       where r.id::text = $1 and r.user_id = $2 for no key update of r`,
      named,
    );
    const rollover = rows[0] ?? refuse('rollover_not_found', 'There is nothing to confirm.', {}, 404);
    if (rollover.status === 'cancelled') refuse('check_in_ended', whatBecameOf(rollover, person));
    if (!['awaiting_confirm', answer].includes(rollover.status)) {
      refuse('already_answered', 'You have already answered this.');
    }
    if (answer === 'rejected') {
      // A rejection can be repeated with another time: a provider who got no answer may have corrected the time since.
      const { rows } = await sql.query<{ ended: Date }>(
        'select shift_clock.leave_instead($1, $2, $3) as ended',
        [rollover.id, optionalInstant(body, 'left_at'), reasonIn(body, 'reason')],
      );
      return { clock_out_time: rows[0]!.ended };
    }
    if (rollover.status === answer) return {};

    // The answer counts without a position too, as some phones can't tell where they are.
    const position =
      body.lat == null ? [null, null] : positionIn({ latitude: body.lat, longitude: body.lng });
    await sql.query(
      `update timesheets set check_in_lat = $2, check_in_long = $3, updated_at = now()
       where id = (select t.id from shifts s, shift_clock.timesheet_of(s) t where s.id = $1)`,
      [rollover.next_shift, ...position],
    );
    await sql.query(
      `update shift_rollover_pending set status = 'confirmed', answered_at = now() where id = $1`,
      [rollover.id],
    );
    return {};
  });
}

/** Explains why a confirmation no longer fits: the shift has changed since the provider was asked. */
function whatBecameOf({ provider, clock_in, clock_out }: Rollover, person: Person): string {
  if (provider !== person.bubble_user_id) {
    return 'This shift is no longer yours. If you are there, tell your scheduler.';
  }
  if (!clock_in) return 'Your check-in was undone. If you are there, check in.';
  return clock_out
    ? 'The hours for this shift are already entered. If you weren’t there, tell your scheduler.'
    : 'You have since checked in to this shift again.';
}
