import type { FunctionCall } from '../server/functions/call';
import { moveShifts } from './shifts/drafts';

const PUBLISHED = ['Open', 'Assigned', 'Confirmed'];

/** Makes shifts that nobody has begun drafts again. */
export default function shiftUnpublish(call: FunctionCall) {
  return moveShifts(
    call,
    ({ status, clock_in }) => PUBLISHED.includes(status) && !clock_in,
    async ({ sql, ids, skipped }) => {
      const { rows } = await sql.query<{ bubble_id: string }>(
        `update shifts set status = 'Unpublished', modified_date = now() where id = any ($1) returning bubble_id`,
        [ids],
      );
      return { unpublished_ids: rows.map(({ bubble_id }) => bubble_id), skipped };
    },
  );
}
