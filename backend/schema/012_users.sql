-- What the app reads of people. Everybody sees their own whole record, and those who manage people see everybody's. Other
-- staff see what a directory shows of everybody, and clients of venues see that of their own contacts only.

create function caller.sight_of_people(asking_role name)
returns table (account uuid, sees_everybody boolean, sees_everything boolean, contacts uuid[])
language plpgsql stable security definer rows 1 set search_path = '' as $$
declare
  me staff.people := caller.person();
  -- Our own server code, which doesn't act for somebody in the app.
  is_trusted boolean := asking_role not in ('anon', 'authenticated', 'legacy_app');
begin
  account := (select auth_user_id from staff.people p where auth_user_id = auth.uid() and not caller.is_signed_out(p));
  sees_everybody := is_trusted or caller.is_staff();
  sees_everything := is_trusted or staff.manages_people(me);
  contacts := case when not sees_everybody and me.id is not null then array(select id from caller.contacts()) end;
  return next;
end $$;

-- The shift on which this person is clocked in, or those of everybody if `person` is null. (A later file makes the table of
-- shifts.)
create function staff.running_shifts(person text) returns table (provider text, shift text)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query select distinct on (s.provider) s.provider, s.bubble_id from public.shifts s
  where s.clock_in is not null and s.clock_out is null and s.provider = coalesce(person, s.provider)
    and shift_life.is_on(s.status) and s.status <> 'Completed'
  order by s.provider, s.clock_in desc;
end $$;
revoke execute on function staff.running_shifts from public;
grant execute on function staff.running_shifts to authenticated, service_role;

-- Whether a corrected email address of this person also becomes the one that they sign in with. New colleagues get their
-- first password by email, and a mistyped address may be a stranger's. So the sign-in follows the record until they have
-- clocked in themselves, and for two weeks at most. A clock-in by the office doesn't count: it leaves no position, nor an
-- actual start of office work. Whoever corrects the address could get into the account, so they need all its rights. (Later
-- files make the tables that this function reads.)
create function staff.sign_in_follows(person staff.people) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare me constant staff.people := caller.person();
begin
  return staff.manages_people(me) and person.id <> me.id and person.user_level <= me.user_level
    and staff.rights_beyond(me, person) = '{}' and exists (
      select from public.activity_events
      where entity_type = 'user' and entity_id = person.bubble_user_id and action = 'contractor_added'
        and occurred_at > now() - interval '2 weeks'
    ) and not exists (
      select from public.timesheets where contractor in (person.auth_user_id::text, person.bubble_user_id)
        and (check_in_lat is not null or type = 'admin' and actual_time_start is not null)
    );
end $$;

create view public.users with (security_barrier) as
select
  person.id,
  person.bubble_user_id,
  person.auth_user_id,
  person.first_name,
  person.last_name,
  person.full_name,
  person.display_name,
  person.avatar_url,
  person.avatar_url as photo,
  person.primary_role,
  person.role,
  person.approved_roles,
  person.level_display,
  person.user_level,
  person.home_state_id,
  person.authorized_states,
  person.authorized_regions,
  person.home_division,
  person.phone,
  person.phone_e164,
  person.email,
  person.disabled,
  -- Colleagues learn only one notification setting: whether people who aren't connected may write to this person.
  case
    when private.id is not null then private.notification_prefs
    else jsonb_build_object('allow_unsolicited_dms', person.notification_prefs -> 'allow_unsolicited_dms')
  end as notification_prefs,
  private.home_address,
  private.gender,
  private.pronouns,
  private.navigation_mode,
  private.travel_mode,
  private.sms_enabled,
  private.venue_favorites,
  private.nudge_check_in,
  private.nudge_check_out,
  private.shift_history,
  (select shift from staff.running_shifts(coalesce(private.bubble_user_id, ''))) as current_shift,
  private.current_facility,
  private.assigned_unit,
  private.google_linked,
  private.google_email,
  private.vaccination_status,
  private.auth_user_id is not null as supabase_auth_migrated,
  -- The sign-in may still have an older address than the person's record.
  coalesce((select email from auth.users where id = private.auth_user_id), private.email) as sign_in_email,
  staff.sign_in_follows(private) as sign_in_follows,
  private.beta_tester,
  private.p_charting and rights.count as p_charting,
  private.p_chart_auditing and rights.count as p_chart_auditing,
  private.p_event_ops and rights.count as p_event_ops,
  private.p_dispatch_console and rights.count as p_dispatch_console,
  private.p_project_hub_access and rights.count as p_project_hub_access,
  private.p_hydration and rights.count as p_hydration,
  private.p_fleet and rights.count as p_fleet,
  private.p_payroll and rights.count as p_payroll,
  private.p_planning and rights.count as p_planning,
  private.p_recruitment and rights.count as p_recruitment,
  private.p_scheduling and rights.count as p_scheduling,
  private.p_time_review and rights.count as p_time_review,
  private.p_uniform_mgmt and rights.count as p_uniform_mgmt,
  private.p_field_terminal and rights.count as p_field_terminal,
  private.p_messaging_standard and rights.count as p_messaging_standard,
  private.p_can_give_admin and rights.count as p_can_give_admin,
  private.p_manage_users and rights.count as p_manage_users,
  private.p_expense_reporting and rights.count as p_expense_reporting,
  private.p_expense_review and rights.count as p_expense_review,
  private.p_time_tracking and rights.count as p_time_tracking,
  private.p_full_hub and rights.count as p_full_hub,
  private.p_travel_coordination and rights.count as p_travel_coordination,
  private.p_audit_review and rights.count as p_audit_review,
  private.p_audit_review_payload and rights.count as p_audit_review_payload,
  private.p_tech_support and rights.count as p_tech_support,
  private.last_active_at,
  private.last_action,
  private.bubble_created_date,
  private.bubble_modified_date,
  private.created_at,
  private.updated_at
from staff.people person
cross join caller.sight_of_people(current_user) me
left join staff.people private
  on private.id = person.id and (me.sees_everything or private.auth_user_id = me.account)
-- People who are gone see their own rights as off. Those who manage people see the stored rights.
cross join lateral (select not staff.is_gone(person) or person.auth_user_id is distinct from me.account as count) rights
where me.sees_everybody or person.auth_user_id = me.account or person.id = any (me.contacts);

revoke all on public.users from anon, authenticated;
grant select on public.users to authenticated;

-- Phones watch this table to learn at once that their user's rights or teams, or the shifts offered to them, have changed.
-- Deactivated people read it too, so that their phones show nothing more.
create table public.access_changes (
  account uuid primary key references auth.users on delete cascade,
  changed_at timestamptz not null default now()
);
alter table public.access_changes enable row level security;
create policy "own" on public.access_changes for select to authenticated using (account = (select auth.uid()));
revoke insert, update, delete, truncate on public.access_changes from anon, authenticated;
alter publication supabase_realtime add table public.access_changes;

-- People without a division belong to the firm's first one.
create function staff.division_of(person staff.people) returns text language sql immutable as $$
  select coalesce(person.home_division, 'Halvoric')
$$;

create function staff.tell_of_access() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into public.access_changes values (new.auth_user_id)
  on conflict (account) do update set changed_at = now();
  return null;
end $$;
create trigger tell_of_access after update of disabled, signed_out_at, user_level, primary_role, approved_roles, home_division,
  home_state_id, authorized_states, authorized_regions, sms_enabled, beta_tester, p_charting,
  p_chart_auditing, p_event_ops, p_dispatch_console, p_project_hub_access, p_hydration, p_fleet, p_payroll, p_planning,
  p_recruitment, p_scheduling, p_time_review, p_uniform_mgmt, p_field_terminal, p_messaging_standard, p_can_give_admin,
  p_manage_users, p_expense_reporting, p_expense_review, p_time_tracking, p_full_hub, p_travel_coordination,
  p_audit_review, p_audit_review_payload, p_tech_support on staff.people for each row
  when (new.auth_user_id is not null and new is distinct from old)
  execute function staff.tell_of_access();

-- Server functions may update `public.users` as if it were the table.
create function public.change_user() returns trigger language plpgsql set search_path = '' as $$
declare assignments text;
begin
  select string_agg(format('%1$I = ($1).%1$I', attname), ', ') into assignments
  from pg_attribute
  where attrelid = 'staff.people'::regclass and attnum > 0 and not attisdropped
    and to_jsonb(new) -> attname::text is distinct from to_jsonb(old) -> attname::text;
  if assignments is not null then
    execute format('update staff.people set %s where id = ($2).id', assignments) using new, old;
  end if;
  return new;
end $$;
create trigger change_user instead of update on public.users for each row execute function public.change_user();
