import { ON_MY_WAY_LEAD_MS } from '@sentrova/api/src/shiftRules';

import type { FunctionCall } from '../server/functions/call';
import { refuse } from '../server/functions/answerPerson';
import { actOnOwnShift, optionalInstant, requireOn } from './shifts/shift';

/** Notes that the provider has set out, and when they expect to arrive. */
export default function shiftEnRoute(call: FunctionCall) {
  return actOnOwnShift(call, async ({ sql, shift }) => {
    requireOn(shift);
    if (shift.clock_in) refuse('already_checked_in', 'You have already checked in to this shift.');
    const opens = (shift.shift_start_date?.getTime() ?? 0) - ON_MY_WAY_LEAD_MS;
    if (Date.now() < opens) refuse('too_early', "It's too early to set out for this shift.");

    const { rows } = await sql.query<{ enroute: Date }>(
      `update shifts set enroute = coalesce(enroute, now()), enroute_eta = coalesce($2, enroute_eta), modified_date = now()
       where id = $1 returning enroute`,
      [shift.id, optionalInstant(call.body, 'eta')],
    );
    return { enroute_time: rows[0]!.enroute };
  });
}
