-- The conversations about a patient: of the care team, and with a minor's guardian.

-- Both ids of the chart that has `named` as one of them. Null if the caller isn't on its care team, or if the chart was
-- deleted.
create function chat.cared_chart(named text) returns text[]
language plpgsql stable set search_path = '' as $$
begin
  return (
    select array[id::text, bubble_id] from public.charts
    where (id = caller.uuid_in(named) or bubble_id = named) and not coalesce(is_deleted, false)
      and (caller.person()).bubble_user_id = any (patient_care_team) and caller.is_staff()
    limit 1
  );
end $$;

-- Everybody on a chart's care team may enter its conversations, even if nobody has added them.
create function chat.enter_chart_thread(named text, kind text) returns uuid
language plpgsql set search_path = '' as $$
declare entered uuid := (select id from public.threads where type = kind and chart_id = any (chat.cared_chart(named)) limit 1);
begin
  insert into public.thread_members (thread_id, user_id) select entered, caller.account() where entered is not null
  on conflict do nothing;
  return entered;
end $$;

create function public.find_chart_thread(p_chart_id text) returns uuid
language sql security definer set search_path = '' as $$ select chat.enter_chart_thread(p_chart_id, 'chart') $$;

create function public.find_chart_guardian_thread(p_chart_id text) returns uuid
language sql security definer set search_path = '' as $$ select chat.enter_chart_thread(p_chart_id, 'chart_guardian') $$;

create function public.add_chart_thread_member(p_chart_id text, p_user_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare entered uuid := chat.enter_chart_thread(p_chart_id, 'chart');
begin
  insert into public.thread_members (thread_id, user_id)
  select t.id, p.auth_user_id
  from public.threads t
  join public.charts c on t.chart_id in (c.id::text, c.bubble_id)
  join staff.people p on p.auth_user_id = p_user_id and not staff.is_gone(p)
    and p.bubble_user_id = any (c.patient_care_team)
  where t.id = entered
  on conflict do nothing;
end $$;

-- People who join a care team are added to its conversations, if there are any.
create function chat.let_care_team_in(chart text[], team text[]) returns void
language sql security definer set search_path = '' as $$
  insert into public.thread_members (thread_id, user_id)
  select t.id, p.auth_user_id
  from public.threads t join staff.people p on p.bubble_user_id = any (team)
  where t.type in ('chart', 'chart_guardian') and t.chart_id = any (chart) and p.auth_user_id is not null
    and not staff.is_gone(p)
  on conflict do nothing
$$;

-- A care team has one conversation: whoever wants to open a second one writes into the first. The caller is the sender.
-- People whom the phone names are added if they are on the care team.
create function public.create_chart_thread_with_first_message(p_chart_id text, p_member_ids uuid[], p_sender_id uuid,
  p_text text, p_thread_name text, p_message_id uuid default gen_random_uuid()
) returns table (thread_id uuid, message_id uuid)
language plpgsql security definer set search_path = '' as $$
declare chart text[] := chat.cared_chart(p_chart_id);
begin
  perform caller.must(chart is not null);
  insert into public.threads (type, chart_id, name, created_by)
  select 'chart', chart[1], p_thread_name, caller.account()
  where not exists (select from public.threads where type = 'chart' and chart_id = any (chart))
  on conflict do nothing;
  thread_id := chat.enter_chart_thread(p_chart_id, 'chart');
  perform caller.must(caller.may_write_in(thread_id));
  perform public.add_chart_thread_member(p_chart_id, member) from unnest(p_member_ids) member;
  message_id := p_message_id;
  insert into public.messages (id, thread_id, sender_id, text) values (p_message_id, thread_id, caller.account(), p_text)
  on conflict do nothing;
  return next;
end $$;

-- What a care team has said to each other is kept for 90 days, and until the patient has left. What was written with a
-- guardian stays.
create index on public.threads (created_at) where type = 'chart';
create function chat.old_care_teams() returns setof uuid language plpgsql stable set search_path = '' as $$
begin
  return query select t.id from public.threads t
  join public.charts c on c.id = caller.uuid_in(chat.chart_of(t.chart_id))
  where t.type = 'chart' and t.created_at < now() - interval '90 days' and c.discharge_time is not null;
end $$;

-- The files of old messages are deleted before the messages, since nobody would find them afterwards.
create function public.old_care_team_files() returns setof text language sql stable set search_path = '' as $$
  select split_part(file.url, '/chat-attachments/', 2)
  from public.messages m join public.attachments file on file.message_id = m.id
  where m.thread_id in (select chat.old_care_teams()) and m.created_at < now() - interval '90 days'
$$;

create function public.delete_old_care_team_chats() returns integer language plpgsql set search_path = '' as $$
declare
  old uuid[] := array(select chat.old_care_teams());
  deleted integer;
begin
  delete from public.messages where thread_id = any (old) and created_at < now() - interval '90 days';
  get diagnostics deleted = row_count;
  delete from public.threads t
  where t.id = any (old) and not exists (select from public.messages where thread_id = t.id);
  return deleted;
end $$;
revoke execute on function public.old_care_team_files, public.delete_old_care_team_chats from authenticated;
