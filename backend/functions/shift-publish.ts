import type { Sql } from '../server/functionBackend';
import { refuse } from '../server/functions/answerPerson';
import type { FunctionCall } from '../server/functions/call';
import { moveShifts } from './shifts/drafts';
import { preparedNotices, sendPrepared, type PreparedNotice } from './shifts/notices';

interface PublishedShift {
  bubble_id: string;
  provider: string | null;
}

/** Shows drafts to providers, and notifies those who are assigned. With `notify: false`, nobody else is notified. */
export default async function shiftPublish(call: FunctionCall) {
  const isSilent = call.body.notify === false;
  let notices: PreparedNotice[] = [];
  const answer = await moveShifts(
    call,
    ({ status, has_times }) => status === 'Unpublished' && has_times,
    async ({ sql, ids, skipped }) => {
      await refuseLeavers(sql, ids);
      const { rows } = await sql.query<PublishedShift>(
        `update shifts set modified_date = now(), status = case when provider is null then 'Open' else 'Assigned' end
         where id = any ($1) returning bubble_id, provider`,
        [ids],
      );
      if (isSilent) {
        await sql.query('select market.silence_others()');
      } else {
        await sql.query(
          `insert into scheduling.open_shift_news (shift_id) select id from shifts where id = any ($1) and provider is null
           on conflict (shift_id) do update set published_at = now(), told_at_once = false`,
          [ids],
        );
      }
      notices = await preparedNotices(sql);
      return {
        published_ids: legacyIds(rows),
        assigned_ids: legacyIds(rows.filter(({ provider }) => provider)),
        open_ids: legacyIds(rows.filter(({ provider }) => !provider)),
        skipped,
      };
    },
  );
  await sendPrepared(call, notices);
  return answer;
}

/** Refuses drafts whose provider has left the firm since they were assigned, and would never come. */
async function refuseLeavers(sql: Sql, ids: string[]) {
  const { rows } = await sql.query<{ name: string; shift: string }>(
    `select full_name as name, market.summary_of(s) as shift
     from shifts s join staff.people on bubble_user_id = provider
     where s.id = any ($1) and (disabled or user_level < 2) limit 1`,
    [ids],
  );
  if (!rows[0]) return;
  const { name, shift } = rows[0];
  refuse('refused', `${name} can no longer be scheduled. Choose somebody else for ${shift}.`, {}, 200);
}

function legacyIds(shifts: PublishedShift[]): string[] {
  return shifts.map(({ bubble_id }) => bubble_id);
}
