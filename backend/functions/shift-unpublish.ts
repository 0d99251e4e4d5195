import type { FunctionCall } from '../server/functions/call';
import { notify } from '../server/notify';
import { moveShifts } from './shifts/drafts';

const PUBLISHED = ['Open', 'Assigned', 'Confirmed'];

interface WithdrawnShift {
  bubble_id: string;
  /** Who would come to it. */
  provider: string | null;
  summary: string;
}

/** Makes shifts that nobody has begun drafts again, and tells their providers, who no longer see them. */
export default async function shiftUnpublish(call: FunctionCall) {
  let withdrawn: WithdrawnShift[] = [];
  const answer = await moveShifts(
    call,
    ({ status, clock_in }) => PUBLISHED.includes(status) && !clock_in,
    async ({ sql, ids, skipped }) => {
      const { rows } = await sql.query<WithdrawnShift>(
        `update shifts set status = 'Unpublished', modified_date = now() where id = any ($1)
         returning bubble_id, case when (shift_end_date <= now()) is not true then provider end as provider,
           market.summary_of(shifts) as summary`,
        [ids],
      );
      withdrawn = rows;
      return { unpublished_ids: rows.map(({ bubble_id }) => bubble_id), skipped };
    },
  );
  for (const { provider, summary } of withdrawn) {
    if (!provider) continue;
    await notify(call.backend, {
      to: [provider],
      category: 'shift',
      title: 'Your shift was withdrawn',
      body: summary,
      data: { type: 'shift_removed' },
    });
  }
  return answer;
}
