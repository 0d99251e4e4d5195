import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { sendNotice, type PreparedNotice } from './shifts/notices';

export const everyMinute = true;

/** Tells people what a scheduler's phone should have told them, but didn't get to send. */
export default async function lateNotices(call: FunctionCall) {
  const { caller, asService } = call;
  if (caller.role !== 'service_role')
    throw new FunctionFailure(403, 'Only the service itself sends late notices');
  const { rows } = await asService((sql) =>
    sql.query<{ notice: PreparedNotice }>('select notice from market.take_late_notices() notice'),
  );
  for (const { notice } of rows) {
    // The others are to arrive all the same.
    await sendNotice(call, notice).catch((error) => console.error('A notice was not sent:', error));
  }
  return { told: rows.length };
}
