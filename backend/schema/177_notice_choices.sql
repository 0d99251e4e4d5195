-- How people want to hear what became of their shifts and bids.

-- The media by which each of these people wants to hear of an outcome. People may be named by either id. `standard` has the
-- media that count until they choose.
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
