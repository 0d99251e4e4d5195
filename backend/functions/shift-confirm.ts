import { refuse } from '../server/functions/answerPerson';
import type { FunctionCall } from '../server/functions/call';
import { actOnOwnShift, optionalInstant, requireOn } from './shifts/shift';

/** Notes that the provider will come to their shift. */
export default function shiftConfirm(call: FunctionCall) {
  return actOnOwnShift(call, async ({ sql, shift }) => {
    requireOn(shift);
    const { body } = call;
    const seen = await sql.query<{ is_so: boolean }>(
      'select shift_life.are_as_seen($1, $2, $3, $4) as is_so',
      [
        optionalInstant(body, 'seen_start'),
        optionalInstant(body, 'seen_end'),
        shift.shift_start_date,
        shift.shift_end_date,
      ],
    );
    if (!seen.rows[0]!.is_so) refuse('changed', 'This shift has new times. Confirm them if you can make it.');
    const { rows } = await sql.query<{ confirmation: Date }>(
      `update shifts set confirmation = coalesce(confirmation, now()), modified_date = now(),
         status = case when status = 'Assigned' then 'Confirmed' else status end
       where id = $1 returning confirmation`,
      [shift.id],
    );
    return { confirmation_time: rows[0]!.confirmation };
  });
}
