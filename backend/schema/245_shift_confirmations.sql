-- Providers who were asked by text to confirm their next shift, and answer with a code.

create table public.sms_shift_confirmations (
  id uuid primary key default gen_random_uuid(),
  phone_number text not null,
  shift_bubble_id text not null,
  provider_bubble_id text not null,
  event_name text,
  venue_name text,
  shift_date timestamptz,
  shift_end timestamptz,
  shift_type text,
  requested_by uuid references auth.users on delete set null,
  requested_by_name text,
  requested_at timestamptz not null default now(),
  message_sent text,
  status text not null default 'pending' check (status in ('pending', 'confirmed', 'cancelled')),
  confirmation_code text check (confirmation_code ~ '^[1-9]\d\d$'),
  confirmed_at timestamptz,
  confirmed_via text,
  constraint "a request is short" check (length(concat(phone_number, shift_bubble_id, provider_bubble_id, event_name,
    venue_name, shift_type, requested_by_name, message_sent)) <= 5000)
);
-- Two requests that are made at once get two codes. While a request waits, nobody is asked about its shift again.
create unique index on public.sms_shift_confirmations (phone_number, confirmation_code) where status = 'pending';
create unique index on public.sms_shift_confirmations (phone_number, shift_bubble_id) where status = 'pending';
create index on public.sms_shift_confirmations (shift_bubble_id);

alter table public.sms_shift_confirmations enable row level security;
create policy "who texts" on public.sms_shift_confirmations for select to authenticated
  using (exists (select from texting.channels()));
create policy "who texts asks" on public.sms_shift_confirmations for insert to authenticated with check (
  exists (select from texting.channels()) and requested_by = (select caller.account()) and status = 'pending'
);
create policy "who asked withdraws" on public.sms_shift_confirmations for update to authenticated
  using (requested_by = (select caller.account()) and status = 'pending')
  with check (requested_by = (select caller.account()) and status = 'cancelled');
revoke insert, update, delete, truncate on public.sms_shift_confirmations from anon, authenticated;
grant insert (id, phone_number, shift_bubble_id, provider_bubble_id, event_name, venue_name, shift_date, shift_end,
  shift_type, requested_by, requested_by_name, message_sent, status, confirmation_code),
  update (status) on public.sms_shift_confirmations to authenticated;

-- A code confirms a shift for whoever has the phone: so it must be the provider's own.
create function texting.check_request() returns trigger language plpgsql security definer set search_path = '' as $$
declare shift public.shifts;
begin
  -- Strangers may not ask: they could learn about shifts from the errors below.
  perform caller.must(auth.uid() is null and current_setting('role') <> 'anon' or exists (select from texting.channels()));
  select * into shift from public.shifts where bubble_id = new.shift_bubble_id for no key update;
  if shift_life.holder(shift) is distinct from new.provider_bubble_id or shift.shift_end_date < now() then
    raise exception 'This shift is no longer theirs.';
  elsif shift.confirmation is not null then
    raise exception 'This shift is already confirmed.';
  elsif not exists (
    select from staff.people p where bubble_user_id = new.provider_bubble_id and not staff.is_gone(p)
      and new.phone_number in (phone_e164, phone)
  ) then
    raise exception 'Their number has changed.';
  end if;
  return new;
end $$;
create trigger check_request before insert on public.sms_shift_confirmations
  for each row execute function texting.check_request();

-- If a request to confirm a shift was withdrawn, its code isn't texted any more. Its text may also have been sent before
-- under the same id, but the sender must not be told that it went out now.
create function texting.must_stand() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.sms_shift_confirmations where id = caller.uuid_in(new.idempotency_key) and status = 'cancelled'
  ) then
    raise exception 'This request was withdrawn, since the shift or the number has changed. Please ask again.';
  end if;
  return new;
end $$;
create trigger must_stand before insert on public.communication_logs
  for each row when (new.idempotency_key is not null) execute function texting.must_stand();

-- The answer to a code that is no longer valid: it tells whether the shift is confirmed. Null if there was no such code in
-- the last two days.
create function texting.say_code_is_over(outside text, code text) returns text
language sql stable security definer set search_path = '' as $$
  select case when shift.confirmation is not null and shift_life.holder(shift) = request.provider_bubble_id
      and request.status = 'confirmed' then 'You have already confirmed: ' || market.summary_of(shift)
    else 'This code is no longer valid. Nothing was confirmed. Open Sentrova to see your shifts.' end
  from public.sms_shift_confirmations request left join public.shifts shift on shift.bubble_id = request.shift_bubble_id
  where request.phone_number in (outside, regexp_replace(outside, '^\+1(\d{10})$', '\1'))
    and request.confirmation_code = code and request.requested_at > now() - interval '2 days'
  order by request.requested_at desc limit 1
$$;

-- What a text says besides "Yes, thanks!".
create function texting.besides_yes(words text) returns text language sql immutable set search_path = '' as $$
  select regexp_replace(words,
    '\m(reply|yes|ok|okay|to|confirm|confirmed|thanks|thank you|thx)\M|[.,;:!"“”''()*#-]', ' ', 'gi')
$$;

-- The code of a text that says nothing else: "Yes, 482. Thanks!", but not "482, but I can't come".
create function texting.code_in(words text) returns text language sql immutable set search_path = '' as $$
  select substring(texting.besides_yes(words) from '^\s*([1-9]\d\d)\s*$')
$$;

-- The answer to a mere "Yes" right after a request. A second "Yes" gets none, as it no longer comes right after the request.
create function texting.ask_for_code(outside text, words text) returns text
language sql stable set search_path = '' as $$
  select 'To confirm your shift, please reply ' || request.confirmation_code || '.'
  from (
    select body from public.communication_logs where phone = outside and channel = 'sms' and direction <> 'system'
    order by created_at desc limit 1
  ) last
  join public.sms_shift_confirmations request on request.message_sent = last.body and request.status = 'pending'
    and request.phone_number in (outside, regexp_replace(outside, '^\+1(\d{10})$', '\1'))
  where trim(words) <> '' and texting.besides_yes(words) ~ '^\s*$'
$$;

-- Confirms the shift that the text's code stands for. Returns what to answer, or null for a text that isn't about a
-- confirmation.
create function texting.take_code(outside text, words text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  code constant text := texting.code_in(words);
  request public.sms_shift_confirmations;
  shift public.shifts;
  person staff.people;
begin
  select * into request from public.sms_shift_confirmations
  where phone_number in (outside, regexp_replace(outside, '^\+1(\d{10})$', '\1')) and confirmation_code = code
    and status = 'pending';
  if not found then
    return coalesce(texting.say_code_is_over(outside, code), texting.ask_for_code(outside, words));
  end if;
  select * into shift from public.shifts where bubble_id = request.shift_bubble_id for no key update;
  select * into person from staff.people p where bubble_user_id = request.provider_bubble_id and not staff.is_gone(p);
  if shift_life.holder(shift) is distinct from person.bubble_user_id or shift.shift_end_date < now() then
    return texting.say_code_is_over(outside, code);
  end if;
  update public.sms_shift_confirmations set status = 'confirmed', confirmed_at = now(), confirmed_via = 'sms'
  where id = request.id and status = 'pending';
  if not found then
    return texting.say_code_is_over(outside, code);
  end if;
  perform set_config('activity.actor', person.id::text, true);
  update public.shifts set confirmation = coalesce(confirmation, now()), modified_date = now(),
    status = case when status = 'Assigned' then 'Confirmed' else status end
  where id = shift.id;
  return 'Thank you, ' || person.first_name || '. You are confirmed: ' || market.summary_of(shift);
end $$;

-- A step in the life of a shift. A request to confirm the shift is withdrawn when its provider loses the shift, or when the
-- shift begins at another time. It is answered when the provider confirms in the app.
create function texting.follow_shift(before public.shifts, after public.shifts) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if before.id is null then
    return;
  elsif shift_life.holder(after) is distinct from shift_life.holder(before)
    or after.shift_start_date is distinct from before.shift_start_date then
    update public.sms_shift_confirmations set status = 'cancelled'
    where shift_bubble_id = before.bubble_id and status = 'pending';
  elsif after.confirmation is not null and before.confirmation is null then
    update public.sms_shift_confirmations set status = 'confirmed', confirmed_at = after.confirmation, confirmed_via = 'app'
    where shift_bubble_id = before.bubble_id and status = 'pending';
  end if;
end $$;

create function texting.withdraw_requests() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.sms_shift_confirmations set status = 'cancelled'
  where provider_bubble_id = old.bubble_user_id and status = 'pending';
  return null;
end $$;
create trigger withdraw_requests after update of phone_e164 on staff.people for each row
  when (old.phone_e164 is distinct from new.phone_e164) execute function texting.withdraw_requests();
