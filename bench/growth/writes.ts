import { connect } from '../../backend/encounters/postgres/server';

/** The legacy id of the next festival. */
const NEXT = `(select legacy_id from growth.events where is_festival and starts > now() order by starts limit 1)`;

/** Each measurement has two scripts: one that prepares the data, and one whose time is taken. */
const WRITES = {
  'Publishing 100 drafts of one pool': [
    `create temp table free as
       select row_number() over (order by id) as number, id, bubble_user_id from staff.people p
       where 'EMT' = any (approved_roles) and user_level = 2 and not staff.is_gone(p)
         and not exists (select from market.shifts_across(p, now() + '30 days', now() + '31 days', null, true))
       limit 120;
     insert into public.shifts (bubble_id, event, type, provider, shift_start_date, shift_end_date)
       select 'draft-' || number, ${NEXT}, 'EMT', bubble_user_id, now() + '30 days', now() + '31 days'
       from free where number <= 100;
     insert into public.shift_interest (user_id, shift_id, shift_bubble_id, state, event, answered_start, answered_end)
       select free.id, s.id, s.bubble_id, 'interested', event, shift_start_date, shift_end_date
       from free join public.shifts s on s.bubble_id = 'draft-' || number - 100;
     set constraints all immediate;
     set constraints all deferred;
     select set_config('request.jwt.claims', jsonb_build_object('sub', auth_user_id)::text, true)
       from staff.people where email = 'sofia@sentrova.test'`,
    `update public.shifts set status = 'Assigned' where bubble_id like 'draft-%';
     select market.new_notices();
     set constraints all immediate`,
  ],
  'News of 400 open shifts': [
    `set local session_replication_role = replica;
     update public.shifts set status = 'Open', provider = null where event = ${NEXT};
     insert into scheduling.open_shift_news (shift_id) select id from public.shifts where event = ${NEXT} limit 400`,
    `select * from scheduling.take_open_shift_news()`,
  ],
};

/** Measures how long it takes to change many shifts at once. All changes are rolled back. */
export async function timeWrites(folder: string): Promise<Record<string, number>> {
  const client = await connect(folder, 'platform', 'firm');
  const times: Record<string, number> = {};
  for (const [name, [before, write]] of Object.entries(WRITES)) {
    await client.query(`begin; ${before}`);
    const begun = performance.now();
    await client.query(write!);
    times[name] = Math.round(performance.now() - begun);
    await client.query('rollback');
  }
  await client.end();
  return times;
}
