-- What happens to a shift, from its creation to its end, whoever brings it about.

create function activity.follow_shift(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  was_draft constant boolean := shift_life.is_draft(before.status);
  is_draft constant boolean := shift_life.is_draft(after.status);
  worker constant uuid := id from staff.people where bubble_user_id = after.provider;
  step text;
begin
  if after.id is null then
    return;
  elsif before.id is null then
    if activity.actor() is not null then
      -- The ids of shifts that the app has copied begin with "mob_".
      perform scheduling.record(after.bubble_id,
        case when after.bubble_id like 'mob\_%' then 'shift.duplicate' else 'shift.create' end, null);
    end if;
    return;
  end if;
  foreach step in array array_remove(array[
    case when was_draft and after.status in ('Open', 'Assigned', 'Confirmed') then 'published' end,
    case when is_draft and not was_draft then 'unpublished' end,
    case when before.confirmation is null and after.confirmation is not null then 'confirmed' end,
    case when before.enroute is null and after.enroute is not null then 'en_route' end,
    -- A scheduler can clock the provider in, or the system when one shift runs into the next.
    case when after.clock_in <> coalesce(before.clock_in, 'infinity')
      or before.clock_out is not null and after.clock_out is null then
      case when activity.actor() <> worker then 'admin_corrected' when before.clock_in is null then 'checked_in' end
    end,
    case when before.clock_in is not null and after.clock_in is null then 'check_in_undone' end,
    case when before.clock_out is null and after.clock_out is not null then
      case when activity.actor() is null then 'auto_checked_out' else 'checked_out' end
    end,
    case when after.last_extended_at > coalesce(before.last_extended_at, '-infinity') then 'extended' end,
    case when after.last_nudged_at > coalesce(before.last_nudged_at, '-infinity') then 'nudge_sent' end,
    case when after.status = 'Cancelled' and before.status <> 'Cancelled' and exists (
      select from public.shift_interest i where i.shift_id = after.id and i.state = 'interested'
    ) then 'bid_shift_cancelled' end
  ], null) loop
    perform activity.on_shift(after.bubble_id, step,
      case when step like any ('{%check%,admin_corrected}') then worker end);
  end loop;
end $$;

-- A shift's history, the newest first, with the places where somebody checked in or out. What concerns a bid is listed under
-- the bidder's name.
create function public.rpc_shift_activity_log(p_shift_bubble_id text, p_limit integer default 200)
returns table (source text, action text, details jsonb, summary text, at timestamptz, actor_display_name text,
  actor_role text)
language sql stable security definer set search_path = '' as $$
  select case when a.action like 'shift.%' then 'activity_events' else 'lifecycle' end, a.action,
    case
      when a.action in ('checked_in', 'checked_out') then (
        -- A check-in that was undone has a timesheet of its own.
        select case a.action when 'checked_in' then jsonb_build_object('lat', t.check_in_lat, 'lng', t.check_in_long)
          else jsonb_build_object('lat', t.check_out_lat, 'lng', t.check_out_long) end
        from public.shifts s join public.timesheets t on t.source_shift in (s.id::text, s.bubble_id)
        where s.bubble_id = a.entity_id and t.created_at <= a.occurred_at
        order by t.created_at desc limit 1
      )
      else a.details
    end,
    a.summary, a.occurred_at, nullif(concat_ws(', by ', subject.full_name, actor.full_name), ''),
    coalesce(subject.primary_role, actor.primary_role)
  from public.activity_events a
  left join staff.people actor on actor.id = a.actor_id left join staff.people subject on subject.id = a.subject_id
  where a.entity_type = 'shift' and a.entity_id = p_shift_bubble_id and (select market.may_read_answers())
  order by a.occurred_at desc, a.id limit p_limit
$$;
