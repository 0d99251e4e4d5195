import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { notify } from '../server/notify';
import type { Push } from '../server/push';

export const everyMinute = true;

/** Tells people what a scheduler's phone should have told them, but didn't get to send. */
export default async function lateNotices({ caller, backend, asService }: FunctionCall) {
  if (caller.role !== 'service_role')
    throw new FunctionFailure(403, 'Only the service itself sends late notices');
  const { rows } = await asService((sql) =>
    sql.query<{ notice: Omit<Push, 'to'> & { recipients: string[] } }>(
      'select notice from market.take_late_notices() notice',
    ),
  );
  for (const { notice } of rows) {
    const { recipients, category, title, body, data } = notice;
    await notify(backend, { to: recipients, category, title, body, data });
  }
  return { told: rows.length };
}
