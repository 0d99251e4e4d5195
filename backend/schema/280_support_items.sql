-- Whom to call, what to read and what to do: the support hub's content and the articles of the manual.

create schema support;
grant usage on schema support to authenticated, service_role;

create table public.support_items (
  id uuid primary key default gen_random_uuid(),
  section text not null check (
    section in ('contacts', 'departments', 'reference', 'policies', 'faq', 'checklist', 'escalation', 'manual')
  ),
  title text not null check (length(trim(title)) between 1 and 500),
  subtitle text check (length(subtitle) <= 1000),
  body text check (length(body) <= 100000),
  -- Details that only items of this section have.
  metadata jsonb not null default '{}' check (jsonb_typeof(metadata) = 'object' and length(metadata::text) <= 20000),
  display_order integer not null default 0,
  active boolean not null default true,
  created_at timestamptz not null default now()
);
create index on public.support_items (section, display_order);

create function support.may_edit(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(person.user_level >= 6 and not person.disabled, false)
$$;

alter table public.support_items enable row level security;
create policy "everybody reads what is active" on public.support_items for select to authenticated
  using (active and (select caller.account()) is not null);
create policy "managers keep the content" on public.support_items to authenticated
  using ((select support.may_edit(caller.person()))) with check ((select support.may_edit(caller.person())));
revoke insert, update, delete, truncate on public.support_items from anon, authenticated;
grant insert (id, section, title, subtitle, body, metadata, display_order, active) on public.support_items to authenticated;
grant update (title, subtitle, body, metadata, display_order, active) on public.support_items to authenticated;
grant delete on public.support_items to authenticated;

-- All people see the items in the same order, so whoever changes it next waits here.
create function support.lock_order() returns void language sql set search_path = '' as $$
  select pg_advisory_xact_lock(hashtextextended('support items', 0))
$$;

-- A new item comes last, even if its writer doesn't know of items that have come meanwhile.
create function support.put_last() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform support.lock_order();
  select coalesce(max(display_order) + 1, 0) into new.display_order
  from public.support_items where section = new.section;
  return new;
end $$;
create trigger put_last before insert on public.support_items for each row execute function support.put_last();

-- Puts the items of a section in this order. Items that the caller hasn't seen yet come after them.
create function public.order_support_items(p_ids uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(support.may_edit(caller.person()));
  perform support.lock_order();
  update public.support_items item set display_order = numbered.place
  from (
    select id, row_number() over (
      partition by section order by array_position(p_ids, id), display_order, created_at, id
    ) - 1 as place
    from public.support_items
    where section in (select section from public.support_items where id = any (p_ids))
  ) numbered
  where numbered.id = item.id and numbered.place <> item.display_order;
end $$;

alter publication supabase_realtime add table public.support_items;
alter table public.support_items replica identity full;

-- A contact that is linked to an account has the name of its owner. If the owner is deactivated, nobody can write to them,
-- and their name isn't shown. If they come back, they are linked again, unless somebody else has taken their place.
create function support.follow_person() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.disabled then
    update public.support_items
    set metadata = metadata - array['supabaseUserId', 'linkedName', 'linkedPhotoUrl']
      || jsonb_build_object('awayUserId', new.auth_user_id)
    where section = 'contacts' and metadata ->> 'supabaseUserId' = new.auth_user_id::text;
  else
    update public.support_items
    set metadata = metadata - 'awayUserId' || jsonb_build_object(
      'supabaseUserId', new.auth_user_id,
      'linkedName', coalesce(new.full_name, ''),
      'linkedPhotoUrl', coalesce(new.avatar_url, '')
    )
    where section = 'contacts'
      and coalesce(metadata ->> 'supabaseUserId', metadata ->> 'awayUserId') = new.auth_user_id::text;
  end if;
  return null;
end $$;
create trigger name_contacts after update on staff.people for each row
  when ((old.full_name, old.avatar_url, old.disabled) is distinct from (new.full_name, new.avatar_url, new.disabled))
  execute function support.follow_person();
