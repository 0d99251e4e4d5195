-- The people behind phone numbers. The contacts of staff and applicants follow their records. All others are named by hand.

-- A number as it is stored and dialed: +12125550101. Null for a text that isn't a number, or has an extension. A number that
-- begins with a plus, also in brackets, names its country itself. All others are taken as numbers of the United States.
create function texting.e164(number text) returns text language sql immutable set search_path = '' as $$
  select case
    when number ~* '\d\D*[a-z#,;]\D*\d' then null
    when number ~ '^[\s(]*\+' then '+' || substring(digits from '^\d{8,}$')
    else '+1' || substring(digits from '^1?(\d{10})$')
  end
  -- +44 (0)20 …: the zero is only dialed within the country.
  from regexp_replace(regexp_replace(number, '^([\s(]*\+.*)\(0\)', '\1'), '\D', '', 'g') digits
$$;

-- A number as people write it: (212) 555-0142
create function texting.written(phone text) returns text language sql immutable set search_path = '' as $$
  select regexp_replace(phone, '^\+1(\d{3})(\d{3})(\d{4})$', '(\1) \2-\3')
$$;

create table public.sms_contacts (
  id uuid primary key default gen_random_uuid(),
  phone_e164 text not null unique check (phone_e164 ~ '^\+\d{8,15}$'),
  display_name text check (length(display_name) <= 200),
  avatar_url text,
  chat_user_id uuid constraint sms_contacts_chat_user_id_fkey references public.chat_users on delete set null,
  bubble_user_id text,
  candidate_id uuid,
  is_internal boolean not null default false,
  superseded_by_phone_e164 text,
  labeled_by uuid references auth.users on delete set null,
  updated_at timestamptz not null default now()
);
create index on public.sms_contacts (bubble_user_id);

alter table public.sms_contacts enable row level security;
create policy "who texts" on public.sms_contacts for select to authenticated
  using (exists (select from texting.channels()));
create policy "who texts names strangers" on public.sms_contacts for insert to authenticated with check (
  exists (select from texting.channels()) and not is_internal and labeled_by = (select caller.account())
);
-- Whether no staff record has this number any more. Somebody may have mistyped it, or may have another one now.
create function texting.is_given_up(held text) returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (select from staff.people where phone_e164 = held)
$$;
create policy "who texts names strangers anew" on public.sms_contacts for update to authenticated
  using (exists (select from texting.channels()) and (not is_internal or texting.is_given_up(phone_e164)))
  with check (not is_internal and labeled_by = (select caller.account()));
revoke insert, update, delete, truncate on public.sms_contacts from anon, authenticated;
grant insert (phone_e164, display_name, is_internal, labeled_by, updated_at),
  update (phone_e164, display_name, is_internal, labeled_by, updated_at) on public.sms_contacts to authenticated;

-- Contacts follow staff records. An old number stays, with its owner's current name, and leads to the new number. If there
-- is no new number, the old one is nobody's. A number of an active colleague isn't taken over by somebody who has left, nor
-- by a colleague who names the same number: texts from it would have the wrong name.
create function texting.follow_person() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  account constant uuid := (select id from public.chat_users where id = new.auth_user_id);
begin
  if tg_op = 'UPDATE' and old.phone_e164 is distinct from new.phone_e164 then
    update public.sms_contacts set superseded_by_phone_e164 = new.phone_e164, updated_at = now()
    where phone_e164 = old.phone_e164 and bubble_user_id is not distinct from new.bubble_user_id
      and chat_user_id is not distinct from account;
    if coalesce(new.phone_e164, '') = '' then
      update public.sms_contacts set display_name = null, is_internal = false
      where is_internal and (bubble_user_id = new.bubble_user_id or chat_user_id = account);
    end if;
    -- Whoever has the old number now must not confirm this provider's shifts.
    update public.sms_shift_confirmations set status = 'cancelled'
    where provider_bubble_id = new.bubble_user_id and status = 'pending'
      and (phone_number in (new.phone_e164, new.phone)) is not true;
  end if;
  update public.sms_contacts set display_name = new.full_name, avatar_url = new.avatar_url
  where superseded_by_phone_e164 is not null and (bubble_user_id = new.bubble_user_id or chat_user_id = account);
  insert into public.sms_contacts as held (phone_e164, display_name, avatar_url, chat_user_id, bubble_user_id, is_internal)
  select new.phone_e164, new.full_name, new.avatar_url, account, new.bubble_user_id, true
  where new.phone_e164 ~ '^\+\d{8,15}$'
  on conflict (phone_e164) do update set display_name = excluded.display_name, avatar_url = excluded.avatar_url,
    chat_user_id = excluded.chat_user_id, bubble_user_id = excluded.bubble_user_id, candidate_id = null,
    is_internal = true, superseded_by_phone_e164 = null, labeled_by = null, updated_at = now()
  where (not new.disabled or not held.is_internal) and not exists (
    select from staff.people other
    where other.id <> new.id and other.phone_e164 = new.phone_e164 and not other.disabled
      and (other.bubble_user_id = held.bubble_user_id or other.auth_user_id = held.chat_user_id)
  );
  -- Whoever gives a number up leaves it to the colleague who has it now.
  if tg_op = 'UPDATE' and (old.phone_e164, old.disabled) is distinct from (new.phone_e164, new.disabled) then
    update public.sms_contacts held set display_name = heir.full_name, avatar_url = heir.avatar_url,
      chat_user_id = (select id from public.chat_users where id = heir.auth_user_id), bubble_user_id = heir.bubble_user_id,
      is_internal = true, superseded_by_phone_e164 = null, updated_at = now()
    from staff.people heir
    where held.phone_e164 = old.phone_e164 and heir.phone_e164 = old.phone_e164 and heir.id <> new.id and not heir.disabled;
  end if;
  return null;
end $$;
-- This trigger must run after the one that adds people to the chat's directory. Triggers run in the order of their names.
create trigger known_by_phone after insert or update of phone_e164, full_name, avatar_url, auth_user_id, bubble_user_id,
  disabled on staff.people for each row execute function texting.follow_person();

-- A number that somebody has named anew is no longer its old owner's.
create function texting.part_from_owner() returns trigger language plpgsql set search_path = '' as $$
begin
  new.chat_user_id := null;
  new.bubble_user_id := null;
  new.avatar_url := null;
  new.superseded_by_phone_e164 := null;
  return new;
end $$;
create trigger part_from_owner before update of is_internal on public.sms_contacts for each row
  when (old.is_internal and not new.is_internal) execute function texting.part_from_owner();

create function texting.name_of(phone text) returns text language sql stable security definer set search_path = '' as $$
  select coalesce((select nullif(display_name, '') from public.sms_contacts where phone_e164 = phone),
    texting.written(phone))
$$;
