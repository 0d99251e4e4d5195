-- How people find each other in the chat's directory, and what phones may change in their user's own entry.

create function public.search_chat_users(p_query text default '', p_limit integer default 20, p_min_level integer default 1)
returns table (id uuid, bubble_user_id text, display_name text, avatar_url text, user_level integer)
language sql stable set search_path = '' as $$
  select id, bubble_user_id, display_name, avatar_url, user_level
  from public.chat_users, staff.plain(p_query) searched
  where not disabled and coalesce(user_level, 1) >= p_min_level
    and strpos(staff.plain(concat_ws(' ', display_name, full_name, email)), searched) > 0
  order by strpos(staff.plain(display_name), searched) <> 1, display_name
  limit least(p_limit, 100)
$$;

grant update (display_name, avatar_url, role, home_state_id, venue_favorites, user_level)
  on public.chat_users to authenticated;
create policy "own entry" on public.chat_users for update to authenticated using (id = (select caller.account()));

-- Phones also send the entry's name, role and level. These say who somebody is and what they may do, so they stay as they
-- were. So does the picture if its new address isn't that of a storage.
create function public.keep_name_and_rights() returns trigger language plpgsql set search_path = '' as $$
begin
  if current_user = 'authenticated' then
    new.display_name := old.display_name;
    new.role := old.role;
    new.user_level := old.user_level;
    if new.avatar_url <> '' then
      new.avatar_url := coalesce(caller.own_file(new.avatar_url), old.avatar_url);
    end if;
  end if;
  new.updated_at := now();
  return new;
end $$;
create trigger keep_name_and_rights before update on public.chat_users
  for each row execute function public.keep_name_and_rights();
