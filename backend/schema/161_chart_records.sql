-- The records of a chart, such as vitals, treatments and signatures. Each form makes the id of its record once, so that a
-- record that is sent twice is stored once. Records tell who cared for the patient, so the accounts of these people can be
-- deactivated, but not deleted.

create table public.chart_vitals (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  recorded_at timestamptz not null,
  recorded_by text,
  -- The account that entered the vitals.
  entered_by uuid default auth.uid() references auth.users,
  systolic_bp integer,
  diastolic_bp integer,
  heart_rate integer,
  hr_rhythm text,
  hr_quality text,
  resp_rate integer,
  resp_quality text,
  resp_effort text,
  spo2 integer,
  blood_glucose double precision,
  temperature double precision,
  etco2 double precision,
  notes text,
  -- Who last corrected these vitals.
  changed_by uuid references auth.users,
  changed_at timestamptz,
  created_at timestamptz not null default now(),
  constraint "a set has a value" check (
    num_nonnulls(systolic_bp, diastolic_bp, heart_rate, resp_rate, spo2, blood_glucose, temperature, etco2) > 0
    or concat(hr_rhythm, hr_quality, resp_quality, resp_effort, notes) <> ''
  ),
  -- The app's number pads accept nothing beyond this range.
  constraint "a value can be read" check (
    least(systolic_bp, diastolic_bp, heart_rate, resp_rate, spo2, blood_glucose, temperature, etco2) >= 0
    and greatest(systolic_bp, diastolic_bp, heart_rate, resp_rate, spo2, blood_glucose, temperature, etco2) < 100000
  ),
  constraint "phones can read its time" check (recorded_at between '1900-01-01Z' and '2200-01-01Z')
);

create table public.chart_treatments (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  performed_at timestamptz not null,
  -- The account of the person who gave the treatment.
  performed_by uuid references public.chat_users,
  -- The account that entered the treatment.
  entered_by uuid default auth.uid() references auth.users,
  -- A key of `treatment_types`.
  treatment_type text not null,
  iv_gauge text,
  iv_site text,
  iv_body_coords jsonb,
  med_name text,
  med_dose text,
  med_dose_unit text,
  med_route text,
  med_location text,
  oxygen_lpm double precision,
  oxygen_device text,
  suture_count integer,
  suture_location text,
  otc_name text,
  otc_dose text,
  notes text,
  -- Whether the chart's treatment notes have a sentence about this treatment.
  is_noted boolean not null default false,
  -- Who last corrected this treatment.
  changed_by uuid references auth.users,
  changed_at timestamptz,
  created_at timestamptz not null default now(),
  constraint "an amount can be read" check (least(oxygen_lpm, suture_count) >= 0
    and greatest(oxygen_lpm, suture_count) < 100000),
  constraint "phones can read its time" check (performed_at between '1900-01-01Z' and '2200-01-01Z')
);
create index on public.chart_treatments (performed_by, performed_at desc);

create table public.chart_injuries (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  body_side text,
  body_region text,
  body_subregion text,
  body_coords jsonb,
  injury_type text,
  photo_url text,
  notes text,
  entered_by uuid default auth.uid() references auth.users,
  -- Who last corrected this injury.
  changed_by uuid references auth.users,
  changed_at timestamptz,
  created_at timestamptz not null default now()
);

create table public.chart_signatures (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  sig_type text not null check (sig_type in ('patient', 'witness', 'discharge', 'suture_release')),
  signer_name text,
  signer_relation text,
  -- The picture of the signature as a data URL. Null if the person refused to sign.
  signature_data text,
  refused_to_sign boolean not null default false,
  refused_to_sign_reason text,
  -- What was signed, word by word.
  statement text,
  signed_at timestamptz not null default now(),
  -- The account on whose phone the person signed.
  entered_by uuid default auth.uid() references auth.users
);

create table public.chart_native_attachments (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  -- The file's path in the bucket "chart-attachments".
  file_url text not null,
  file_category text,
  file_label text,
  uploaded_by uuid references auth.users,
  uploaded_at timestamptz not null default now()
);

create table public.protocol_sessions (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  protocol_type text not null,
  scribe_id uuid references auth.users,
  events jsonb not null default '[]' check (jsonb_typeof(events) = 'array'),
  started_at timestamptz not null default now(),
  ended_at timestamptz,
  -- The protocol in words, which become a part of the chart's notes.
  auto_narrative text check (length(auto_narrative) <= 50000),
  constraint "phones can read its times" check (
    least(started_at, ended_at) >= '1900-01-01Z' and greatest(started_at, ended_at) < '2200-01-01Z'
  )
);

-- Whether the caller may document the care of this chart's patient.
create function caller.documents(chart_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce((select caller.treats(c) from public.charts c where c.id = chart_id), false)
$$;

do $$ declare records text; begin
  foreach records in array '{chart_vitals,chart_treatments,chart_injuries,chart_signatures,chart_native_attachments,protocol_sessions}'::text[]
  loop
    execute format($sql$
      create index on public.%1$I (chart_id);
      alter table public.%1$I enable row level security;
      create policy "seen with the chart" on public.%1$I for select to authenticated
        using (exists (select from public.charts where id = chart_id));
      create policy "added by who treats the patient" on public.%1$I for insert to authenticated
        with check (caller.documents(chart_id));
      revoke truncate on public.%1$I from authenticated;
      alter publication supabase_realtime add table public.%1$I;
    $sql$, records);
  end loop;
  -- Signatures and files can't be changed.
  foreach records in array '{chart_vitals,chart_treatments,chart_injuries,protocol_sessions}'::text[] loop
    execute format($sql$
      create policy "corrected by who treats the patient" on public.%1$I for update to authenticated
        using (caller.documents(chart_id));
    $sql$, records);
  end loop;
  foreach records in array '{chart_vitals,chart_treatments,chart_injuries}'::text[] loop
    execute format($sql$
      create policy "taken back by who treats the patient" on public.%1$I for delete to authenticated
        using (caller.documents(chart_id));
      alter table public.%1$I replica identity full;
    $sql$, records);
  end loop;
end $$;

-- What people have documented in a record, without the columns that the server fills.
create function charting.content_of(record jsonb) returns jsonb language sql immutable set search_path = '' as $$
  select record - '{is_noted,entered_by,changed_by,changed_at,created_at}'::text[]
$$;

-- Everybody signs for themselves. If somebody enters a treatment that a colleague gave, both accounts are kept, and so is
-- that of whoever corrects a record. A phone's clock may be ahead, but nothing was measured in the future: the app would ask
-- too late for the next vitals.
create function charting.guard_record() returns trigger language plpgsql security definer set search_path = '' as $$
declare is_new constant boolean := tg_op = 'INSERT';
begin
  case tg_table_name
    when 'chart_vitals' then
      new.recorded_at := least(new.recorded_at, now());
      new.recorded_by := case when not is_new then old.recorded_by
        when new.recorded_by <> '' then auth.uid()::text end;
    when 'chart_treatments' then
      new.performed_at := least(new.performed_at, now());
      perform caller.must(new.performed_by is null or not is_new and new.performed_by = old.performed_by or exists (
        select from staff.people where auth_user_id = new.performed_by and user_level > 1
      ));
      -- A treatment in the notes stays marked as such. Otherwise the notes would never tell that it was corrected.
      new.is_noted := new.is_noted or not is_new and old.is_noted;
    when 'protocol_sessions' then
      new.scribe_id := case when not is_new then old.scribe_id when new.scribe_id is not null then auth.uid() end;
    when 'chart_signatures' then
      new.signed_at := now();
      new.entered_by := auth.uid();
    when 'chart_native_attachments' then
      new.uploaded_by := auth.uid();
      new.uploaded_at := now();
    else
  end case;
  if tg_table_name in ('chart_vitals', 'chart_treatments', 'chart_injuries') then
    new.entered_by := case when is_new then auth.uid() else old.entered_by end;
    new.changed_by := case when not is_new then old.changed_by end;
    new.changed_at := case when not is_new then old.changed_at end;
    new.created_at := case when is_new then now() else old.created_at end;
    if not is_new and charting.content_of(to_jsonb(new)) <> charting.content_of(to_jsonb(old)) then
      new.changed_by := auth.uid();
      new.changed_at := now();
    end if;
  end if;
  return new;
end $$;

create function charting.guard_removal() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if old.entered_by is distinct from auth.uid() then
    raise exception 'Only the person who entered this can delete it. You can correct it.' using errcode = '42501';
  end if;
  return old;
end $$;

do $$ declare records text; begin
  foreach records in array
    '{chart_vitals,chart_treatments,chart_injuries,chart_signatures,chart_native_attachments,protocol_sessions}'::text[]
  loop
    execute format($sql$
      create trigger guard before insert or update on public.%I
        for each row when (current_user = 'authenticated') execute function charting.guard_record();
    $sql$, records);
  end loop;
  foreach records in array '{chart_vitals,chart_treatments,chart_injuries}'::text[] loop
    execute format($sql$
      create trigger guard_removal before delete on public.%I
        for each row when (current_user = 'authenticated') execute function charting.guard_removal();
    $sql$, records);
  end loop;
end $$;

-- Files lie in a folder of their chart: charts/ID/photo_1700000000000.jpg
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('chart-attachments', 'chart-attachments', false, 52428800, null);
create function charting.chart_of_file(name text) returns uuid language sql immutable set search_path = '' as $$
  select case when split_part(name, '/', 1) = 'charts' then caller.uuid_in(split_part(name, '/', 2)) end
$$;
create policy "files open with their chart" on storage.objects for select to authenticated using (
  bucket_id = 'chart-attachments' and exists (select from public.charts where id = charting.chart_of_file(name))
);
create policy "who treats a patient adds files" on storage.objects for insert to authenticated with check (
  bucket_id = 'chart-attachments' and caller.documents(charting.chart_of_file(name))
);
grant usage on schema charting to authenticated, service_role;

create function charting.add_to_notes(chart uuid, line text) returns void
language sql security definer set search_path = '' as $$
  update public.charts set treatment_notes = concat_ws(e'\n', nullif(treatment_notes, ''), line) where id = chart
$$;

-- Adds a line at the end of the treatment notes, even while somebody edits them. A treatment's sentence is added once.
create function public.append_treatment_note(p_chart_id uuid, p_text text, p_treatment_id uuid default null)
  returns void
language plpgsql set search_path = '' as $$
begin
  if p_treatment_id is not null then
    update public.chart_treatments set is_noted = true where id = p_treatment_id and chart_id = p_chart_id
      and not is_noted;
    if not found then
      return;
    end if;
  end if;
  update public.charts set treatment_notes = concat_ws(e'\n', nullif(treatment_notes, ''), p_text)
    where id = p_chart_id;
  perform caller.must(found);
end $$;

-- Saves a text that somebody has edited for a while, if the stored text is still the one with which they began. If it isn't,
-- the phone merges the two and tries again. So a request that arrives late can't overwrite what was written since.
create function public.save_chart_text(p_chart_id uuid, p_column text, p_before text, p_text text) returns text
language plpgsql set search_path = '' as $$
declare stored text;
begin
  perform caller.must(p_column in ('treatment_notes', 'field_report', 'intake_notes', 'general_impression',
    'disposition_narrative', 'arrival_staff_detail', 'identifying_marks'));
  execute format('select coalesce(%I, %L) from public.charts where id = $1 for no key update', p_column, '')
    into stored using p_chart_id;
  perform caller.must(stored is not null);
  -- The text was stored by an earlier try whose answer got lost. Something may have been added since.
  if stored = p_text
    or starts_with(stored, nullif(p_text, '') || e'\n') and not starts_with(coalesce(p_before, ''), p_text) then
    return stored;
  elsif stored <> coalesce(p_before, '') then
    raise exception 'Somebody else has since changed this text' using errcode = 'PT409';
  end if;
  execute format('update public.charts set %I = $2 where id = $1', p_column) using p_chart_id, p_text;
  return p_text;
end $$;

-- A step that is sent twice is stored once.
create function public.append_protocol_event(p_session_id uuid, p_event jsonb) returns void
language plpgsql set search_path = '' as $$
begin
  if jsonb_typeof(p_event) is distinct from 'object' then
    raise exception 'A step is a JSON record' using errcode = '22023';
  end if;
  update public.protocol_sessions
  set events = case when exists (select from jsonb_array_elements(events) step where step = p_event) then events
    else events || jsonb_build_array(p_event) end
  where id = p_session_id;
  perform caller.must(found);
end $$;
