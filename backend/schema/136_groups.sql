-- How conversations begin, and who is in them.

-- Two people have one direct conversation, even if both begin it at once.
create function public.find_or_create_dm(p_other_user_id uuid) returns table (thread_id uuid, is_new boolean)
language plpgsql security definer set search_path = '' as $$
declare me uuid := caller.account();
begin
  if caller.is_staff() and exists (select from public.chat_users where id = p_other_user_id and disabled) then
    raise exception 'This account was deactivated. Nobody would read your messages.';
  end if;
  perform caller.must(chat.can_find(p_other_user_id));
  perform pg_advisory_xact_lock(hashtextextended(least(me, p_other_user_id)::text || greatest(me, p_other_user_id), 0));

  is_new := false;
  select t.id into thread_id
  from public.thread_members mine
  join public.thread_members theirs on theirs.thread_id = mine.thread_id and theirs.user_id = p_other_user_id
  join public.threads t on t.id = mine.thread_id and t.type = 'dm'
  where mine.user_id = me
  order by t.created_at limit 1;
  if found then
    update public.thread_members m set archived = false
    where m.thread_id = find_or_create_dm.thread_id and m.user_id = me and archived;
  else
    perform caller.must(chat.may_write_first(p_other_user_id));
    is_new := true;
    insert into public.threads (type, created_by) values ('dm', me) returning id into thread_id;
    insert into public.thread_members (thread_id, user_id)
    values (find_or_create_dm.thread_id, me), (find_or_create_dm.thread_id, p_other_user_id);
  end if;
  return next;
end $$;

-- What was written before somebody joined counts as read.
create function chat.add_members(joined uuid, people uuid[]) returns void language sql set search_path = '' as $$
  delete from chat.departures where thread_id = joined and user_id = any (people);
  insert into public.thread_members (thread_id, user_id, last_read_at)
  select joined, id, now() from public.chat_users where id = any (people) and not disabled
  on conflict do nothing;
$$;

-- Opens a thread with the id that the phone has made for it. Returns false if the thread exists already, as after a lost
-- answer. It and its members then stay as they are.
create function chat.open_thread(opened uuid, kind text, title text, people uuid[]) returns boolean
language plpgsql set search_path = '' as $$
begin
  if coalesce(trim(title), '') = '' then
    raise exception 'A group needs a name' using errcode = '22023';
  end if;
  insert into public.threads (id, type, name, created_by) values (opened, kind, trim(title), caller.account())
  on conflict do nothing;
  if not found then
    perform caller.must(not exists (
      select from public.threads where id = opened and created_by is distinct from caller.account()
    ));
    return false;
  end if;
  insert into public.thread_members (thread_id, user_id, role) values (opened, caller.account(), 'admin');
  perform chat.add_members(opened, people);
  return true;
end $$;

create function public.create_channel(p_name text, p_description text default null, p_visibility_type text default 'global',
  p_visible_regions text[] default '{}', p_visible_venues text[] default '{}', p_member_ids uuid[] default '{}',
  p_division_visibility text[] default null, p_thread_id uuid default gen_random_uuid()
) returns uuid
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.manages_groups());
  if not chat.open_thread(p_thread_id, 'channel', p_name, p_member_ids) then
    return p_thread_id;
  end if;
  update public.threads set
    description = p_description,
    visibility_type = p_visibility_type,
    visible_regions = coalesce(p_visible_regions, '{}'),
    visible_venues = coalesce(p_visible_venues, '{}'),
    division_visibility = p_division_visibility
  where id = p_thread_id;
  perform chat.join_open_channels(null, p_thread_id);
  return p_thread_id;
end $$;

-- A channel with its members. There is a row for each member, with the channel's own columns in each.
create function public.get_channel_details(p_thread_id uuid)
returns table (id uuid, name text, description text, type text, visibility_type text, visible_regions text[],
  visible_venues text[], division_visibility text[], created_by uuid, created_at timestamptz, icon text,
  is_archived boolean, member_id uuid, member_display_name text, member_avatar_url text, member_role text,
  member_joined_at timestamptz, member_user_role text, member_home_state_id text)
language sql stable set search_path = '' as $$
  select t.id, t.name, t.description, t.type, t.visibility_type, t.visible_regions, t.visible_venues,
    t.division_visibility, t.created_by, t.created_at, t.icon, t.is_archived, person.id, person.display_name,
    person.avatar_url, m.role, m.joined_at, person.role, person.home_state_id
  from public.threads t
  join public.thread_members m on m.thread_id = t.id
  join public.chat_users person on person.id = m.user_id
  where t.id = p_thread_id
  order by m.role, person.display_name, person.id
$$;

-- Settings that are null stay as they are. An empty icon removes the channel's icon.
create function public.update_channel(p_thread_id uuid, p_name text default null, p_description text default null,
  p_visibility_type text default null, p_visible_regions text[] default null, p_visible_venues text[] default null,
  p_division_visibility text[] default null, p_icon text default null
) returns void
language plpgsql security definer set search_path = '' as $$
declare before public.threads := (select t from public.threads t where id = p_thread_id);
begin
  if strpos(p_icon, '/') > 0 then
    p_icon := caller.own_file(p_icon);
    if p_icon is null then
      raise exception 'The picture isn''t among ours' using errcode = '22023';
    end if;
  end if;
  perform caller.must(caller.runs_thread(p_thread_id) and (
    -- An admin of the channel alone can't change its type of visibility: what was written for a few must not open to all.
    coalesce(p_visibility_type, before.visibility_type) is not distinct from before.visibility_type
      or caller.manages_groups()
  ));
  update public.threads set
    name = coalesce(nullif(trim(p_name), ''), name),
    description = coalesce(p_description, description),
    visibility_type = coalesce(p_visibility_type, visibility_type),
    visible_regions = coalesce(p_visible_regions, visible_regions),
    visible_venues = coalesce(p_visible_venues, visible_venues),
    division_visibility = coalesce(p_division_visibility, division_visibility),
    icon = nullif(coalesce(p_icon, icon), '')
  where id = p_thread_id;
  -- Members leave the channel if their division may no longer see it, or if they were in it for a state that no longer may.
  delete from public.thread_members m using staff.people p
  where m.thread_id = p_thread_id and m.role = 'member' and p.auth_user_id = m.user_id and (
    p_division_visibility <> '{}' and staff.division_of(p) <> all (p_division_visibility)
    or p_visible_regions <> '{}' and coalesce(p.home_state_id, '') <> all (p_visible_regions)
      and before.visibility_type = 'regional'
      and (before.visible_regions = '{}' or p.home_state_id = any (before.visible_regions))
  );
  perform chat.join_open_channels(null, p_thread_id);
end $$;

-- People who move to another state or division leave the channels of the old one, unless they are admins there, and join
-- those of the new one. People who are no longer staff leave the open channels and all conversations about patients.
create function chat.change_channels() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  with gone as (
    delete from public.thread_members m using public.threads t
    where m.user_id = new.auth_user_id and t.id = m.thread_id and (
      coalesce(new.user_level, 1) < 2 and coalesce(old.user_level, 1) > 1 and (t.type in ('chart', 'chart_guardian')
        or t.type = 'channel' and coalesce(t.visibility_type, 'global') in ('global', 'regional'))
      or t.type = 'channel' and m.role = 'member' and (
        staff.division_of(old) = any (t.division_visibility) and staff.division_of(new) <> all (t.division_visibility)
        or t.visibility_type = 'regional' and old.home_state_id = any (t.visible_regions)
          and coalesce(new.home_state_id, '') <> all (t.visible_regions)
      )
    )
    returning t.id, t.type, m.role
  )
  insert into chat.departures (thread_id, user_id, was_admin)
  select id, new.auth_user_id, true from gone where type = 'channel' and role = 'admin'
  on conflict do nothing;
  if not staff.is_gone(new) then
    with back as (delete from chat.departures where user_id = new.auth_user_id and was_admin returning thread_id)
    insert into public.thread_members (thread_id, user_id, role, last_read_at)
    select id, new.auth_user_id, 'admin', now() from public.threads
    where id in (select thread_id from back) and coalesce(visibility_type, 'global') in ('global', 'regional')
    on conflict do nothing;
  end if;
  perform chat.join_open_channels(new.auth_user_id, null);
  return null;
end $$;
create trigger change_channels after update of home_state_id, home_division, disabled, user_level on staff.people for each row
  when (new.auth_user_id = old.auth_user_id and (new.home_state_id, staff.division_of(new), new.disabled, new.user_level)
    is distinct from (old.home_state_id, staff.division_of(old), old.disabled, old.user_level))
  execute function chat.change_channels();

create function public.add_channel_members(p_thread_id uuid, p_member_ids uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_thread(p_thread_id));
  perform chat.add_members(p_thread_id, p_member_ids);
end $$;

-- Admins take others out, and everybody may leave.
create function public.remove_channel_member(p_thread_id uuid, p_user_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(p_user_id = caller.account() or caller.runs_thread(p_thread_id));
  delete from public.thread_members m using public.threads t
  where t.id = p_thread_id and t.type <> 'dm' and m.thread_id = t.id and m.user_id = p_user_id;
  if found then
    insert into chat.departures values (p_thread_id, p_user_id) on conflict do nothing;
  end if;
end $$;

create function public.update_member_role(p_thread_id uuid, p_target_user_id uuid, p_new_role text, p_actor_id uuid)
returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_thread(p_thread_id));
  update public.thread_members set role = p_new_role where thread_id = p_thread_id and user_id = p_target_user_id;
end $$;

-- Without an admin a group could never be changed again. When the last one goes, the colleague of the highest level
-- takes over.
create function chat.keep_an_admin(kept_thread uuid, gone uuid) returns void
language plpgsql set search_path = '' as $$
begin
  -- If two admins leave at once, this lock makes the second wait, and see that the first has gone.
  perform from public.threads where id = kept_thread for update;
  if not exists (
    select from public.thread_members m join public.chat_users u on u.id = m.user_id
    where m.thread_id = kept_thread and m.role = 'admin' and not u.disabled
  ) then
    update public.thread_members set role = 'admin' where thread_id = kept_thread and user_id = (
      select u.id from public.thread_members m join public.chat_users u on u.id = m.user_id
      where m.thread_id = kept_thread and not u.disabled and u.user_level > 1
      order by u.id = gone, u.user_level desc, m.joined_at, u.display_name limit 1
    );
  end if;
end $$;

create function public.hand_group_over() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform chat.keep_an_admin(old.thread_id, old.user_id);
  return null;
end $$;
create trigger hand_group_over after delete or update of role on public.thread_members
  for each row when (old.role = 'admin') execute function public.hand_group_over();

create function public.hand_groups_over() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform chat.keep_an_admin(thread_id, new.id) from public.thread_members where user_id = new.id and role = 'admin';
  return null;
end $$;
create trigger hand_groups_over after update of disabled on public.chat_users
  for each row when (new.disabled and not old.disabled) execute function public.hand_groups_over();
