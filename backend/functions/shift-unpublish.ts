import type { FunctionCall } from '../server/functions/call';
import { moveShifts } from './shifts/drafts';
import { preparedNotices, sendPrepared, type PreparedNotice } from './shifts/notices';

const PUBLISHED = ['Open', 'Assigned', 'Confirmed'];

/** Makes shifts that nobody has begun drafts again, and tells their providers, who no longer see them. */
export default async function shiftUnpublish(call: FunctionCall) {
  let notices: PreparedNotice[] = [];
  const answer = await moveShifts(
    call,
    ({ status, clock_in }) => PUBLISHED.includes(status) && !clock_in,
    async ({ sql, ids, skipped }) => {
      const { rows } = await sql.query<{ bubble_id: string }>(
        `update shifts set status = 'Unpublished', modified_date = now() where id = any ($1) returning bubble_id`,
        [ids],
      );
      notices = await preparedNotices(sql);
      return { unpublished_ids: rows.map(({ bubble_id }) => bubble_id), skipped };
    },
  );
  await sendPrepared(call, notices);
  return answer;
}
