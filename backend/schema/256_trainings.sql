-- Certificates and licenses. People file their own, and whoever manages people checks them.

create table public.trainings (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique default legacy.new_id(),
  contractor text not null references staff.people (bubble_user_id) on update cascade on delete cascade,
  type text not null check (length(type) <= 200),
  state text check (length(state) <= 200),
  issue_date date,
  expiration_date date,
  -- The document's path in the bucket "training-documents". Documents of the older back end have an address.
  attachment text check (length(attachment) <= 2000),
  verified boolean not null default false,
  -- The day on which the owner was last told that the certificate ends, by the calendar where they live.
  told_on date,
  created_at timestamptz not null default now()
);
create index on public.trainings (contractor);
create index on public.trainings (contractor) where not verified;

alter table public.trainings enable row level security;
create policy "own trainings, and all for who manages people" on public.trainings for select to authenticated using (
  contractor = (select (caller.person()).bubble_user_id) or (select staff.manages_people(caller.person()))
);
revoke insert, update, delete, truncate on public.trainings from anon, authenticated;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('training-documents', 'training-documents', false, 15728640, '{image/jpeg,image/png,image/heic,application/pdf}');
create policy "who sees a training opens its document" on storage.objects for select to authenticated using (
  bucket_id = 'training-documents' and ((storage.foldername(name))[1] = (select caller.account()::text)
    or exists (select from public.trainings where attachment = objects.name))
);
create policy "people add training documents of their own" on storage.objects for insert to authenticated with check (
  bucket_id = 'training-documents' and (storage.foldername(name))[1] = (select caller.account()::text)
);

-- Files a certificate of the caller. If it is sent again after a lost answer, the stored one stays. Older apps send no id,
-- so theirs is recognized by its content.
create function public.submit_my_training(p_payload jsonb) returns text
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  sent public.trainings := jsonb_populate_record(null::public.trainings,
    p_payload - array['bubble_id', 'contractor', 'verified', 'created_at']);
  filed text;
begin
  perform caller.must(me.bubble_user_id is not null);
  if coalesce(trim(sent.type), '') = '' then
    raise exception 'Training type is required' using errcode = '22023';
  elsif sent.expiration_date <= sent.issue_date then
    raise exception 'Expiration date must be after issue date' using errcode = '22023';
  elsif not starts_with(sent.attachment, me.auth_user_id || '/') then
    raise exception 'The document isn''t among your own' using errcode = '22023';
  end if;
  perform from staff.people where id = me.id for no key update;
  select bubble_id into filed from public.trainings t
  where t.contractor = me.bubble_user_id and case when sent.id is not null then t.id = sent.id
    else t.created_at > now() - interval '1 day' and (t.type, t.state, t.issue_date, t.expiration_date, t.attachment)
      is not distinct from (sent.type, sent.state, sent.issue_date, sent.expiration_date, sent.attachment) end;
  if filed is null then
    perform activity.start('rpc_action', 'training_submitted', format('%s filed: %s', me.full_name, sent.type), 'training');
    insert into public.trainings (id, contractor, type, state, issue_date, expiration_date, attachment)
    values (coalesce(sent.id, gen_random_uuid()), me.bubble_user_id, sent.type, sent.state, sent.issue_date, sent.expiration_date, sent.attachment)
    returning bubble_id into filed;
  end if;
  return filed;
end $$;

-- The certificates that end today or in 30 days, to remind their owners. Each is returned once a day, from 9:00 on where its
-- owner lives, unless there is a newer one of its kind.
create function staff.take_ending_trainings() returns table (person text, type text, state text, is_last_day boolean)
language sql set search_path = '' as $$
  with told as (
    update public.trainings t set told_on = local::date
    from staff.people p left join public.us_states home on home.bubble_id = p.home_state_id,
    lateral (select now() at time zone coalesce(home.timezones[1], 'America/New_York') as local) clock
    where p.bubble_user_id = t.contractor and not staff.is_gone(p) and local::time >= '09:00'
      and t.expiration_date in (local::date, local::date + 30) and t.told_on is distinct from local::date
      and not exists (
        select from public.trainings newer
        where newer.contractor = t.contractor and newer.type = t.type and newer.type <> 'Other'
          and newer.state is not distinct from t.state
          and coalesce(newer.expiration_date, 'infinity') > t.expiration_date
      )
    returning t.*
  )
  -- Some people file the same card again with a better picture.
  select distinct contractor, type, state, expiration_date = told_on from told
$$;

-- Takes a manager's verdict on a certificate. `source` tells where it comes from.
create function staff.judge_training(me staff.people, training text, is_right boolean, source text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  filed public.trainings;
  owner staff.people;
begin
  perform caller.must(staff.manages_people(me));
  select * into filed from public.trainings where bubble_id = training;
  if filed.id is null then
    raise exception 'This certificate no longer exists.' using errcode = 'P0002';
  elsif filed.verified and is_right then
    return;
  elsif filed.contractor = me.bubble_user_id then
    raise exception 'You can''t verify your own certificates.' using errcode = '42501';
  end if;
  select * into owner from staff.people where bubble_user_id = filed.contractor;
  perform activity.start(source, case when is_right then 'training_verified' else 'training_rejected' end,
    format('%s of %s', filed.type, owner.full_name), 'training', training, owner.id, null, me.id);
  update public.trainings set verified = is_right where id = filed.id;
end $$;

create function public.verify_training(p_training_id text, p_verified boolean) returns void
language sql security definer set search_path = '' as $$
  select staff.judge_training(caller.person(), p_training_id, coalesce(p_verified, false), 'rpc_action')
$$;

create function legacy.manages_people() returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce((select staff.manages_people(p) from staff.people p where bubble_user_id = legacy.caller()), false)
$$;

-- Certificates as the older back end shows them. Managers tick there what they have checked.
create view legacy.training with (security_barrier) as
select bubble_id as _id, type as "Type", state as "State", contractor as "Contractor", issue_date::timestamptz as "Issue Date",
  expiration_date::timestamptz as "Expiration Date", attachment as "Attachment", verified as "Verified?"
from public.trainings
where (select legacy.manages_people()) or contractor = legacy.caller();
grant select, update ("Verified?") on legacy.training to legacy_app;

create function legacy.verify_training() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform staff.judge_training((select p from staff.people p where bubble_user_id = legacy.caller()), old._id,
    coalesce(new."Verified?", false), 'webhook_in');
  return new;
end $$;
create trigger verify_training instead of update on legacy.training
  for each row execute function legacy.verify_training();
