-- Who the caller is, for policies and procedures. Inside (select ...) Postgres looks each of these functions up once per
-- query: using ((select caller.is_staff())), using ((select (caller.person()).p_scheduling)).

create schema caller;
grant usage on schema caller to authenticated, service_role;

-- Whether the caller's token is from before all sign-ins of this account were ended. Such a token would work for up to an
-- hour more.
create function caller.is_signed_out(person staff.people) returns boolean language sql stable as $$
  select coalesce(to_timestamp((auth.jwt() ->> 'iat')::double precision) <= person.signed_out_at, false)
$$;

-- The caller's record. Strangers and deactivated people have none, nor have people whose sign-in was ended, or onlookers who
-- are no administrators any more. Nearly every right is checked by this function. In PL/pgSQL its query is planned only once,
-- and not for each phone that might hear of a change.
create function caller.person() returns staff.people
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select staff.in_force(p) from staff.people p
    where auth_user_id = auth.uid() and not disabled and not caller.is_signed_out(p) and not exists (
      select from staff.people onlooker
      where onlooker.auth_user_id = (auth.jwt() #>> '{act,sub}')::uuid and (onlooker.disabled or onlooker.user_level < 10)
    )
  );
end $$;

create function caller.account() returns uuid
language sql stable set search_path = '' as $$
  select (caller.person()).auth_user_id
$$;

-- Clients of venues (level 1) have accounts too, but see only what concerns them.
create function caller.is_staff() returns boolean
language sql stable set search_path = '' as $$
  select coalesce((caller.person()).user_level > 1, false)
$$;

-- The file's address in our own storage, whatever server the given address names. Null if the given address isn't that of a
-- storage. Loading a picture tells its server who looks at it, and when. So people may only link to files that we store. Our
-- storage has the address from which the caller's token comes.
create function caller.own_file(address text) returns text
language sql stable set search_path = '' as $$
  select regexp_replace(auth.jwt() ->> 'iss', '/auth/v1$', '') || substring(address from '/storage/v1/object/.*')
$$;

create function caller.must(is_allowed boolean) returns void
language plpgsql stable set search_path = '' as $$
begin
  if is_allowed is not true then
    raise exception 'You are not allowed to do this' using errcode = '42501';
  end if;
end $$;

create function caller.header(name text) returns text language sql stable set search_path = '' as $$
  select nullif(current_setting('request.headers', true), '')::jsonb ->> name
$$;

-- What the caller's screen showed, if the app sends it along, so that nobody decides on something that has changed since.
create function caller.saw() returns text
language sql stable set search_path = '' as $$
  select trim('"' from caller.header('if-match'))
$$;

-- The events where the caller has a published shift, even one that was called off. (Later files make the tables that this
-- function and the next two read.)
create function caller.events() returns setof text
language plpgsql stable security definer set search_path = '' as $$
begin
  return query select event from public.shifts
  where provider = (caller.person()).bubble_user_id and not shift_life.is_draft(status) and event is not null;
end $$;

create function caller.threads() returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return query select thread_id from public.thread_members where user_id = caller.account();
end $$;

-- The people with whom the caller shares a conversation or an event, and those events' points of contact.
create function caller.contacts() returns setof staff.people
language plpgsql stable security definer set search_path = '' as $$
begin
  return query select p.* from staff.people p
  where p.auth_user_id in (
      select user_id from public.thread_members where thread_id in (select caller.threads())
    ) or p.bubble_user_id in (
      select provider from public.shifts
      where event in (select caller.events()) and shift_life.is_on(status)
      union all
      select ops_poc from public.events where bubble_id in (select caller.events())
    );
end $$;
