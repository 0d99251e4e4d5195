import type { FunctionCall } from '../server/functions/call';
import { actOnOwnShift, requireOn } from './shifts/shift';

/** Notes that the provider will be there. */
export default function shiftConfirm(call: FunctionCall) {
  return actOnOwnShift(call, async ({ sql, shift }) => {
    requireOn(shift);
    const { rows } = await sql.query<{ confirmation: Date }>(
      `update shifts set confirmation = coalesce(confirmation, now()), modified_date = now(),
         status = case when status = 'Assigned' then 'Confirmed' else status end
       where id = $1 returning confirmation`,
      [shift.id],
    );
    return { confirmation_time: rows[0]!.confirmation };
  });
}
