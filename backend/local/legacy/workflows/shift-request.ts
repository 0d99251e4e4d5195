import { textIn } from '../../../server/functions/call';
import { notify } from '../../../server/notify';
import type { WorkflowCall } from '../service';

/** A provider asks for a shift, and the schedulers are told. */
export default async function shiftRequest({ body, caller, backend, asService }: WorkflowCall) {
  const shiftId = textIn(body, 'shift_id');
  const { rows } = await asService((sql) =>
    sql.query<{ id: string; name: string; event: string; schedulers: string[] }>(
      `with request as (
         insert into shift_trade_requests (bubble_id, shift, requesting_provider, request_type, notes, sync_source)
         values ('request_' || gen_random_uuid(), $1, $2, $3, nullif($4, ''), 'legacy')
         on conflict (shift, requesting_provider) where status = 'pending' do update set notes = excluded.notes
         returning id
       )
       select request.id, p.full_name as name, market.event_name(s) as event, array(
           select bubble_user_id from staff.people scheduler
           where p_scheduling and not staff.is_gone(scheduler) and bubble_user_id <> $2
         ) as schedulers
       from request, staff.people p, shifts s where p.bubble_user_id = $2 and s.bubble_id = $1`,
      [shiftId, caller, textIn(body, 'request_type'), String(body.notes ?? '')],
    ),
  );
  const { id, name, event, schedulers } = rows[0]!;
  await notify(backend, {
    to: schedulers,
    category: 'shift',
    title: `Shift Request: ${event}`,
    body: `${name} asks for a shift. Review and approve?`,
    data: { subtype: 'shift_request', shiftId, requesterId: caller },
  });
  return { response: { request_id: id } };
}
