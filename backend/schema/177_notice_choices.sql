-- How people want to hear what became of their shifts and bids.

-- One row for each of these people, who may be named by either id. `standard` tells the media that count until they choose.
create function market.media_of(p_recipient_ids text[], outcome text, standard jsonb)
returns table (user_id uuid, in_app boolean, push boolean, email text)
language sql stable set search_path = '' as $$
  select person.auth_user_id, (chosen ->> 'in_app')::boolean, (chosen ->> 'push')::boolean,
    case when (chosen ->> 'email')::boolean then person.email end
  from staff.people person,
    lateral (select standard || coalesce(person.notification_prefs -> 'channels' -> outcome, '{}') as chosen) media
  where person.auth_user_id is not null
    and (person.auth_user_id::text = any (p_recipient_ids) or person.bubble_user_id = any (p_recipient_ids))
$$;

-- For those who have asked for a shift that was moved.
create function market.reschedule_notices(p_shift uuid) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(market.notice(array[p.bubble_user_id], 'A shift you bid on was rescheduled',
    market.summary_of(s) || '. Does the new time still work for you?',
    jsonb_build_object('type', 'bid_rescheduled', 'shiftId', s.bubble_id))), '[]')
  from public.shifts s join public.shift_interest i on i.shift_id = s.id join staff.people p on p.id = i.user_id
  where s.id = p_shift and s.status = 'Open' and i.reaffirm_required_at is not null and i.admin_outcome is null
$$;
