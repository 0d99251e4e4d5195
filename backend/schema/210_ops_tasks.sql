-- The ops tasks of an event: people in event operations post them, take them and put them in order.

create schema errands;
grant usage on schema errands to authenticated, service_role;

create table public.ops_tasks (
  id uuid primary key default gen_random_uuid(),
  event_id text not null references public.events (bubble_id) on update cascade on delete cascade,
  task_type text not null check (length(task_type) <= 100),
  title text not null check (length(title) between 1 and 500),
  details jsonb not null default '{}' check (jsonb_typeof(details) = 'object' and length(details::text) <= 20000),
  deadline timestamptz check (isfinite(deadline)),
  created_by uuid default auth.uid() references auth.users on delete set null,
  assigned_to uuid references auth.users on delete set null,
  assignee_name text,
  claimed_at timestamptz,
  status text not null default 'open'
    check (status in ('open', 'claimed', 'in_progress', 'completed', 'cancelled')),
  notes text check (length(notes) <= 5000),
  -- The task with the lowest number comes first. Numbers have gaps, so that a task can be put between two others.
  priority integer not null default 0 check (priority between -1000000000 and 1000000000),
  created_at timestamptz not null default now(),
  completed_at timestamptz,
  completed_by uuid references auth.users on delete set null
);
create index on public.ops_tasks (event_id, priority, created_at desc);

create table public.ops_task_history (
  id uuid primary key default gen_random_uuid(),
  task_id uuid not null references public.ops_tasks on delete cascade,
  action text not null check (length(action) <= 100),
  actor_id uuid default auth.uid() references auth.users on delete set null,
  old_value jsonb,
  new_value jsonb,
  created_at timestamptz not null default clock_timestamp(),
  constraint "an entry is short" check (length(concat(old_value, new_value)) <= 5000)
);
create index on public.ops_task_history (task_id, created_at);

create function errands.may_run(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(person.user_level >= 4 and person.p_event_ops and not person.disabled, false)
$$;

alter table public.ops_tasks enable row level security;
create policy "event operations" on public.ops_tasks to authenticated
  using ((select errands.may_run(caller.person()))) with check ((select errands.may_run(caller.person())));
revoke insert, update, delete, truncate on public.ops_tasks from anon, authenticated;
grant insert (id, event_id, task_type, title, details, deadline, created_by, assigned_to, claimed_at, status, notes)
  on public.ops_tasks to authenticated;
grant update (assigned_to, claimed_at, status, completed_at, completed_by, priority) on public.ops_tasks to authenticated;

alter table public.ops_task_history enable row level security;
create policy "event operations" on public.ops_task_history to authenticated
  using ((select errands.may_run(caller.person()))) with check ((select errands.may_run(caller.person())));
revoke insert, update, delete, truncate on public.ops_task_history from anon, authenticated;
grant insert (task_id, action, actor_id, old_value, new_value) on public.ops_task_history to authenticated;

-- A phone can give a new task to somebody. Apart from that, the server itself sets who has a task, since when, and who
-- finished it.
create function errands.keep_task() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  holder staff.people;
begin
  if tg_op = 'INSERT' then
    new.created_by := coalesce(me, new.created_by);
    new.status := case when new.assigned_to is null then 'open' else 'claimed' end;
    new.claimed_at := case when new.assigned_to is not null then now() end;
    -- A new task goes to the top, where the person who posts it sees it.
    select coalesce(min(priority), 0) - 1024 into new.priority from public.ops_tasks where event_id = new.event_id;
  elsif me is not null then
    new.assigned_to := old.assigned_to;
    new.claimed_at := old.claimed_at;
    new.completed_by := old.completed_by;
    new.completed_at := old.completed_at;
  elsif new.assigned_to is null and new.status in ('claimed', 'in_progress') then
    -- The account of the person who had the task is gone.
    new.status := 'open';
  end if;

  if tg_op = 'UPDATE' and me is not null and new.status = 'claimed' then
    if old.status <> 'open' and old.assigned_to is distinct from me then
      raise exception '%', case when old.status in ('completed', 'cancelled') then 'This task is no longer open.'
        else coalesce(old.assignee_name, 'Somebody else') || ' already has this task.' end;
    end if;
    new.assigned_to := me;
    new.claimed_at := case when old.assigned_to = me then old.claimed_at else now() end;
    new.status := case when old.status = 'open' then 'claimed' else old.status end;
  elsif tg_op = 'UPDATE' and new.status is distinct from old.status then
    -- The caller may not have seen yet what a colleague did with the task.
    if me is not null and old.status in ('completed', 'cancelled') and new.status <> 'open' then
      raise exception 'This task is no longer open.';
    elsif me is not null and new.status = 'open' and old.assigned_to <> me and old.status in ('claimed', 'in_progress') then
      select * into holder from staff.people where auth_user_id = old.assigned_to;
      if errands.may_run(holder) then
        raise exception '% already has this task.', old.assignee_name;
      end if;
    end if;
    if new.status = 'open' then
      new.assigned_to := null;
      new.claimed_at := null;
    elsif new.status = 'in_progress' and old.assigned_to is null then
      new.assigned_to := me;
      new.claimed_at := now();
    end if;
    new.completed_by := case when new.status = 'completed' then coalesce(me, new.completed_by) end;
    new.completed_at := case when new.status = 'completed' then now() end;
  end if;

  if tg_op = 'INSERT' or new.assigned_to is distinct from old.assigned_to then
    select * into holder from staff.people where auth_user_id = new.assigned_to;
    if new.assigned_to is not null and not errands.may_run(holder) then
      raise exception 'This task can''t go to somebody without access to the queue.';
    end if;
    new.assignee_name := holder.full_name;
  end if;
  return new;
end $$;
create trigger keep_task before insert or update of assigned_to, claimed_at, status, completed_at, completed_by
  on public.ops_tasks for each row execute function errands.keep_task();

-- People who may no longer open the queue can't finish the tasks that they took, so these are open again.
create function errands.free_tasks() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.ops_tasks set status = 'open'
  where assigned_to = new.auth_user_id and status in ('claimed', 'in_progress');
  return null;
end $$;
create trigger free_tasks after update of disabled, user_level, p_event_ops on staff.people for each row
  when (errands.may_run(old) and not errands.may_run(new)) execute function errands.free_tasks();

create function errands.follow_name() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.ops_tasks set assignee_name = new.full_name where assigned_to = new.auth_user_id;
  return null;
end $$;
create trigger follow_name after update of full_name on staff.people for each row
  when (new.full_name is distinct from old.full_name) execute function errands.follow_name();

create function errands.record_task() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    insert into public.ops_task_history (task_id, action, actor_id, new_value)
    values (new.id, 'created', new.created_by, jsonb_build_object('status', new.status, 'assigned_to', new.assigned_to));
  elsif new.status = 'claimed' and old.status = 'open' then
    insert into public.ops_task_history (task_id, action, new_value)
    values (new.id, 'claimed', jsonb_build_object('status', new.status, 'assigned_to', new.assigned_to));
  elsif new.status is distinct from old.status then
    insert into public.ops_task_history (task_id, action, old_value, new_value)
    values (new.id, 'status_change', jsonb_build_object('status', old.status, 'assigned_to', old.assigned_to,
      'completed_by', old.completed_by), jsonb_build_object('status', new.status));
  end if;
  return null;
end $$;
create trigger record_task after insert or update of status, assigned_to on public.ops_tasks
  for each row execute function errands.record_task();

-- Older apps also write the lines of this history, after the server has written them.
create function errands.record_once() returns trigger
language plpgsql set search_path = '' as $$
begin
  if current_user = 'authenticated' and exists (
    select from public.ops_task_history
    where task_id = new.task_id and action = new.action and created_at > now() - interval '1 minute'
      and new_value ->> 'status' is not distinct from new.new_value ->> 'status'
  ) then
    return null;
  end if;
  new.actor_id := coalesce(auth.uid(), new.actor_id);
  return new;
end $$;
create trigger record_once before insert on public.ops_task_history
  for each row execute function errands.record_once();

-- Puts a task behind another one. If it goes to the top of the list that the caller sees, puts it in front of one.
create function public.move_ops_task(p_task_id uuid, p_after_id uuid default null, p_before_id uuid default null)
returns void language plpgsql security definer set search_path = '' as $$
declare
  event text;
  neighbour uuid := coalesce(p_after_id, p_before_id);
  lower integer;
  upper integer;
begin
  perform caller.must(errands.may_run(caller.person()));
  select event_id into event from public.ops_tasks where id = p_task_id;
  if not found or neighbour = p_task_id
    or not exists (select from public.ops_tasks where id = neighbour and event_id = event) then
    raise exception 'This task no longer exists.' using errcode = 'P0002';
  end if;
  -- All people see the tasks in the same order, so whoever moves the next task waits here.
  perform from public.events where bubble_id = event for no key update;
  for try in 1 .. 2 loop
    select case when p_after_id is not null then here.priority else before.priority end,
      case when p_after_id is not null then behind.priority else here.priority end into lower, upper
    from (
      select id, priority, lag(id) over queue as previous, lead(id) over queue as next
      from public.ops_tasks where event_id = event and id <> p_task_id
      window queue as (order by priority, created_at desc, id)
    ) here
    left join public.ops_tasks before on before.id = here.previous
    left join public.ops_tasks behind on behind.id = here.next
    where here.id = neighbour;
    lower := coalesce(lower, upper - 2048);
    upper := coalesce(upper, lower + 2048);
    exit when upper - lower > 1;
    update public.ops_tasks task set priority = 1024 * place
    from (
      select id, row_number() over (order by priority, created_at desc, id) as place
      from public.ops_tasks where event_id = event
    ) numbered where numbered.id = task.id;
  end loop;
  update public.ops_tasks set priority = lower + (upper - lower) / 2 where id = p_task_id;
end $$;

-- The people to whom a task can be given, and who hear of new ones.
create function public.get_ops_staff() returns table (id uuid, display_name text, avatar_url text, bubble_user_id text)
language sql stable security definer set search_path = '' as $$
  select person.auth_user_id, person.full_name, person.avatar_url, person.bubble_user_id
  from staff.people person
  where errands.may_run(person) and person.auth_user_id is not null and errands.may_run(caller.person())
  order by person.full_name
$$;

alter publication supabase_realtime add table public.ops_tasks;
alter table public.ops_tasks replica identity full;
