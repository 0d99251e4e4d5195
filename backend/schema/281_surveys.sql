-- What the people who worked an event are asked after it. The office sets the questions; the app only answers them.

create table public.aar_campaigns (
  id uuid primary key default gen_random_uuid(),
  event_id text references public.events (bubble_id) on update cascade on delete cascade,
  event_name text not null,
  status text not null default 'active' check (status in ('draft', 'active', 'closed')),
  deadline timestamptz,
  -- The questions in the order in which they are asked, each with key, type, label and required.
  questions jsonb not null default '[]' check (jsonb_typeof(questions) = 'array'),
  created_at timestamptz not null default now()
);

create table public.aar_participants (
  id uuid primary key default gen_random_uuid(),
  campaign_id uuid not null references public.aar_campaigns on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'completed')),
  answers jsonb check (jsonb_typeof(answers) = 'object' and length(answers::text) <= 100000),
  answered_at timestamptz,
  created_at timestamptz not null default now(),
  unique (user_id, campaign_id)
);
create index on public.aar_participants (campaign_id);

alter table public.aar_participants enable row level security;
create policy "one's own surveys" on public.aar_participants for select to authenticated
  using (user_id = (select caller.account()));
revoke insert, update, delete, truncate on public.aar_participants from anon, authenticated;

alter table public.aar_campaigns enable row level security;
create policy "who is asked reads the questions" on public.aar_campaigns for select to authenticated using (
  id in (select campaign_id from public.aar_participants where user_id = (select caller.account()))
);
revoke insert, update, delete, truncate on public.aar_campaigns from anon, authenticated;

-- Whether these are answers that people can give: stars, a choice or words. Whoever adds up the stars relies on this.
create function support.are_answers(answers jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select not exists (
    select from jsonb_each(answers) given,
      jsonb_each(case jsonb_typeof(given.value) when 'object' then given.value else '{"text": null}' end) part
    where not case part.key
      when 'rating' then part.value in ('0', '1', '2', '3', '4', '5')
      when 'value' then part.value in ('"yes"', '"no"', '"maybe"')
      else jsonb_typeof(part.value) = 'string'
    end
  )
$$;

-- Stores the caller's answers to a survey. A phone that got no reply sends the same answers once more.
create function public.submit_aar_response(p_participant_id uuid, p_campaign_id uuid, p_answers jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  mine public.aar_participants;
begin
  select * into mine from public.aar_participants
  where id = p_participant_id and campaign_id = p_campaign_id and user_id = caller.account()
  for no key update;
  if not found then
    raise exception 'This survey no longer exists.' using errcode = 'P0002';
  elsif mine.status = 'completed' and mine.answers = p_answers then
    return;
  elsif mine.status = 'completed' then
    raise exception 'You have already answered this survey. Your answers can''t be changed.'
      using detail = 'completed';
  elsif jsonb_typeof(p_answers) is distinct from 'object' then
    raise exception 'The answers are missing.';
  elsif not exists (
    select from public.aar_campaigns
    where id = p_campaign_id and status = 'active' and coalesce(deadline > now(), true)
  ) then
    raise exception 'This survey has closed.';
  elsif not support.are_answers(p_answers) then
    raise exception 'These answers can''t be read.';
  -- At least one question needs stars, a choice or a word. The phone may still hold answers to questions that the office has
  -- taken out since.
  elsif not exists (
    select from public.aar_campaigns campaign, jsonb_array_elements(campaign.questions) question
    where campaign.id = p_campaign_id
      and jsonb_path_exists(p_answers -> (question ->> 'key'), '$.* ? (@ > 0 || @ like_regex "\\S")')
  ) then
    raise exception 'Please answer at least one question.';
  end if;
  update public.aar_participants set status = 'completed', answers = p_answers, answered_at = now() where id = mine.id;
end $$;

alter publication supabase_realtime add table public.aar_participants;
