-- In-services: documents that crews must have read. Crew members sign for them, and later a supervisor signs too, outside
-- the app.

create table public.reference_inservices (
  id uuid primary key default gen_random_uuid(),
  slug text not null unique,
  title text not null,
  description text,
  version text not null default '1',
  active boolean not null default true,
  pdf_url text,
  created_at timestamptz not null default now()
);

create table public.reference_inservice_sections (
  id uuid primary key default gen_random_uuid(),
  inservice_id uuid not null references public.reference_inservices on delete cascade,
  sort_order integer not null,
  title text not null,
  content text not null default '',
  key_point text,
  icon text,
  unique (inservice_id, sort_order)
);

create table public.reference_inservice_completions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  inservice_id uuid not null references public.reference_inservices,
  version text not null,
  status text not null default 'completed_provider_signed'
    check (status in ('completed_provider_signed', 'awaiting_supervisor_signoff', 'fully_signed')),
  provider_name text not null default '',
  certification_level text not null check (length(certification_level) <= 100),
  completed_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  signature_data text check (length(signature_data) <= 500000),
  supervisor_name text,
  supervisor_signed_at timestamptz,
  unique (user_id, inservice_id, version)
);

create table public.reference_inservice_supervisor_signoffs (
  id uuid primary key default gen_random_uuid(),
  completion_id uuid not null references public.reference_inservice_completions on delete cascade,
  status text not null default 'requested' check (status in ('requested', 'signed')),
  supervisor_name text,
  signed_at timestamptz,
  created_at timestamptz not null default now()
);
create index on public.reference_inservice_supervisor_signoffs (completion_id);

alter table public.reference_inservices enable row level security;
create policy "everybody reads documents" on public.reference_inservices for select to authenticated
  using ((select caller.account()) is not null);
alter table public.reference_inservice_sections enable row level security;
create policy "everybody reads documents" on public.reference_inservice_sections for select to authenticated
  using ((select caller.account()) is not null);
alter table public.reference_inservice_completions enable row level security;
create policy "own records" on public.reference_inservice_completions to authenticated
  using (user_id = (select caller.account())) with check (user_id = (select caller.account()));
alter table public.reference_inservice_supervisor_signoffs enable row level security;
create policy "of own records" on public.reference_inservice_supervisor_signoffs to authenticated
  using (completion_id in (select id from public.reference_inservice_completions where user_id = (select caller.account())))
  with check (completion_id in (select id from public.reference_inservice_completions where user_id = (select caller.account())));

revoke insert, update, delete, truncate on public.reference_inservices, public.reference_inservice_sections,
  public.reference_inservice_completions, public.reference_inservice_supervisor_signoffs from anon, authenticated;
grant insert (user_id, inservice_id, version, status, provider_name, certification_level, completed_at, updated_at,
  signature_data) on public.reference_inservice_completions to authenticated;
grant update (user_id, inservice_id, version, status, provider_name, certification_level, completed_at, updated_at,
  signature_data) on public.reference_inservice_completions to authenticated;
grant insert (completion_id, status) on public.reference_inservice_supervisor_signoffs to authenticated;

create schema inservice;

-- The server sets who signed, and when. A record that a supervisor has signed can't be changed.
create function inservice.keep_completion() returns trigger
language plpgsql security definer set search_path = '' as $$
declare me staff.people := caller.person();
begin
  if auth.uid() is null then
    return new;
  end if;
  if tg_op = 'UPDATE' and old.status = 'fully_signed' then
    if new.signature_data is not distinct from old.signature_data and new.status = 'awaiting_supervisor_signoff' then
      return null;
    end if;
    raise exception 'A supervisor has signed this record. It can''t be signed again.';
  end if;
  if not exists (select from public.reference_inservices where id = new.inservice_id and version = new.version and active)
    and (tg_op = 'INSERT' or new.status = 'completed_provider_signed') then
    raise exception 'There is a newer version of this document. Please read that one.';
  end if;
  new.provider_name := coalesce(me.full_name, new.provider_name);
  new.updated_at := now();
  if tg_op = 'INSERT' then
    new.status := 'completed_provider_signed';
    new.completed_at := now();
  else
    new.user_id := old.user_id;
    new.inservice_id := old.inservice_id;
    new.version := old.version;
    new.completed_at := case when new.status = 'completed_provider_signed' then now() else old.completed_at end;
    -- If a supervisor was asked to sign, the record still waits for them.
    new.status := case when exists (
      select from public.reference_inservice_supervisor_signoffs where completion_id = old.id
    ) then 'awaiting_supervisor_signoff' else 'completed_provider_signed' end;
  end if;
  return new;
end $$;
create trigger keep_completion before insert or update on public.reference_inservice_completions
  for each row execute function inservice.keep_completion();

-- A supervisor is asked once for each record.
create function inservice.ask_once() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null then
    return new;
  end if;
  perform from public.reference_inservice_completions
  where id = new.completion_id and user_id = caller.account() for no key update;
  perform caller.must(found);
  new.status := 'requested';
  return case when not exists (
    select from public.reference_inservice_supervisor_signoffs where completion_id = new.completion_id
  ) then new end;
end $$;
create trigger ask_once before insert on public.reference_inservice_supervisor_signoffs
  for each row execute function inservice.ask_once();

create function inservice.follow_signoff() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.reference_inservice_completions
  set updated_at = now(), status = case new.status when 'signed' then 'fully_signed' else 'awaiting_supervisor_signoff' end,
    supervisor_name = new.supervisor_name, supervisor_signed_at = new.signed_at
  where id = new.completion_id and status <> 'fully_signed';
  return null;
end $$;
create trigger follow_signoff after insert or update on public.reference_inservice_supervisor_signoffs
  for each row execute function inservice.follow_signoff();

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('inservice-documents', 'inservice-documents', true, 52428800, '{application/pdf}');
