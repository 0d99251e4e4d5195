import type { FunctionCall } from '../server/functions/call';
import { notify } from '../server/notify';
import { moveShifts } from './shifts/drafts';

interface PublishedShift {
  bubble_id: string;
  provider: string | null;
}

/** Shows drafts to providers, and tells those who are assigned. */
export default async function shiftPublish(call: FunctionCall) {
  let assigned: PublishedShift[] = [];
  const answer = await moveShifts(
    call,
    ({ status, has_times }) => status === 'Unpublished' && has_times,
    async ({ sql, ids, skipped }) => {
      const { rows } = await sql.query<PublishedShift>(
        `update shifts set modified_date = now(), status = case
           when provider is null then 'Open' when confirmation is null then 'Assigned' else 'Confirmed' end
         where id = any ($1) returning bubble_id, provider`,
        [ids],
      );
      assigned = rows.filter(({ provider }) => provider);
      if (call.body.notify !== false) {
        await sql.query(
          `insert into scheduling.open_shift_news (shift_id) select id from shifts where id = any ($1) and provider is null
           on conflict (shift_id) do update set published_at = now(), told_at_once = false`,
          [ids],
        );
      }
      return {
        published_ids: legacyIds(rows),
        assigned_ids: legacyIds(assigned),
        open_ids: legacyIds(rows.filter(({ provider }) => !provider)),
        skipped,
      };
    },
  );
  if (call.body.notify !== false) {
    await tellProviders(call, assigned);
    await tellOthers(call, assigned);
  }
  return answer;
}

function legacyIds(shifts: PublishedShift[]): string[] {
  return shifts.map(({ bubble_id }) => bubble_id);
}

async function tellProviders({ backend, asService }: FunctionCall, shifts: PublishedShift[]): Promise<void> {
  const { rows } = await asService((sql) =>
    sql.query<PublishedShift & { provider: string; summary: string }>(
      'select bubble_id, provider, market.summary_of(s) as summary from shifts s where bubble_id = any ($1)',
      [legacyIds(shifts)],
    ),
  );
  for (const { bubble_id, provider, summary } of rows) {
    const data = { type: 'shift_assigned', shiftId: bubble_id, screen: 'EventPage' };
    await notify(backend, {
      to: [provider],
      category: 'shift',
      title: 'You have a new shift',
      body: summary,
      data,
    });
  }
}

/** Those who had asked for a shift that somebody else has got. */
async function tellOthers({ backend, asService }: FunctionCall, shifts: PublishedShift[]): Promise<void> {
  const { rows } = await asService((sql) =>
    sql.query<{ person: string; shift: string; summary: string }>('select * from market.lost_bids($1)', [
      legacyIds(shifts),
    ]),
  );
  for (const { person, shift, summary } of rows) {
    await notify(backend, {
      to: [person],
      category: 'shift',
      title: 'Not selected',
      body: `${summary} went to somebody else.`,
      data: { type: 'bid_not_selected', shiftId: shift },
    });
  }
}
