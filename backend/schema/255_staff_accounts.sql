-- Who may change what about other people's accounts. Phones show the same rules, but only the server enforces them.

create function staff.manages_people(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(person.user_level >= 4 and person.p_manage_users and not person.disabled, false)
$$;

create function staff.grants_admin(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce((person.user_level >= 10 or person.p_can_give_admin) and not staff.is_gone(person), false)
$$;

create function staff.levels() returns table (number integer, label text)
language sql immutable set search_path = '' as $$
  values (1, 'Level 1 - External'), (2, 'Level 2 - Contractor'), (3, 'Level 3 - Auditor'), (4, 'Level 4 - Operations'),
    (5, 'Level 5 - Senior'), (6, 'Level 6 - Manager'), (7, 'Level 7 - Executive'), (10, 'Administrator')
$$;

-- The rights that can be given, and the level from which people have them by default.
create function staff.rights() returns table (name text, from_level integer)
language sql immutable set search_path = '' as $$
  values ('p_charting', 2), ('p_chart_auditing', 3), ('p_expense_reporting', 3), ('p_time_tracking', 3),
    ('p_recruitment', 3), ('p_scheduling', 4), ('p_dispatch_console', 4), ('p_event_ops', 4), ('p_manage_users', 4),
    ('p_uniform_mgmt', 5), ('p_field_terminal', 5), ('p_expense_review', 6), ('p_time_review', 6), ('p_hydration', 10),
    ('p_fleet', 10), ('p_payroll', 10), ('p_planning', 10), ('p_project_hub_access', 10), ('p_messaging_standard', 10),
    ('p_can_give_admin', 10), ('beta_tester', 10), ('p_travel_coordination', null), ('p_audit_review', null)
$$;

-- The rights of `person` that `me` may not give.
create function staff.rights_beyond(me staff.people, person staff.people) returns text[]
language sql stable set search_path = '' as $$
  select array(
    select key from jsonb_each(to_jsonb(person)) left join staff.rights() on name = key
    where not staff.grants_admin(me) and value = 'true' and (name is not null or starts_with(key, 'p_'))
      and to_jsonb(me) -> key <> 'true' and not coalesce(from_level <= me.user_level, false)
  )
$$;

-- Refuses a change of somebody's access that `me` may not make.
create function staff.check_access_change(me staff.people, before staff.people, after staff.people) returns void
language plpgsql stable set search_path = '' as $$
declare
  had constant jsonb := to_jsonb(before);
  has constant jsonb := to_jsonb(after);
  changed_rights text[] := array(
    select name from staff.rights()
    where coalesce((has ->> name)::boolean, false) <> coalesce((had ->> name)::boolean, false));
  changes_level boolean := after.user_level is distinct from before.user_level;
  changes_roles boolean := (after.primary_role, after.approved_roles)
    is distinct from (before.primary_role, before.approved_roles);
  refusal text;
begin
  if changes_level and greatest(before.user_level, after.user_level) > me.user_level then
    refusal := 'You can only assign access levels up to your own, and cannot change the level of a user above yours.';
  elsif not changes_level and changed_rights = '{}' and after.disabled = before.disabled
    and not (changes_roles and before.id = me.id) then
    return;
  elsif before.user_level > me.user_level then
    refusal := 'This person''s access level is above yours, so you can''t change their access.';
  elsif staff.grants_admin(me) then
    return;
  elsif before.id = me.id then
    refusal := 'You can''t change your own access.';
  elsif 'p_can_give_admin' = any (changed_rights) or changed_rights && staff.rights_beyond(me, after) then
    refusal := 'You can only grant permissions that you have yourself.';
  end if;
  if refusal is not null then
    raise exception '%', refusal;
  end if;
end $$;

-- Whether this person can make others administrators. Nobody gives a level above their own, so without any such person there
-- could never be one again.
create function staff.makes_administrators(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select person.user_level >= 10 and staff.manages_people(person)
$$;
create function staff.keep_an_administrator() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Two administrators may be taking this right from each other.
  perform pg_advisory_xact_lock(hashtext('administrators'));
  if not exists (select from staff.people p where staff.makes_administrators(p)) then
    raise exception 'Make somebody else an administrator first.';
  end if;
  return null;
end $$;
create trigger keep_an_administrator after update of disabled, user_level, p_manage_users on staff.people
  for each row when (staff.makes_administrators(old) and not staff.makes_administrators(new))
  execute function staff.keep_an_administrator();

-- The changes as they are stored: an access level's number and label belong together, and states are named by their id.
create function staff.settled(updates jsonb) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  level record;
  state text := updates ->> 'home_state_id';
begin
  if updates ?| array['user_level', 'level_display'] then
    select * into level from staff.levels()
    where case when updates ? 'user_level' then number::text = updates ->> 'user_level'
      else label = updates ->> 'level_display' end;
    if not found then
      raise exception 'There is no such access level' using errcode = '22023';
    end if;
    updates := updates || jsonb_build_object('user_level', level.number, 'level_display', level.label);
  end if;
  if state is not null then
    updates := updates || jsonb_build_object('home_state_id', coalesce(
      (select bubble_id from public.us_states where state in (bubble_id, abbreviation, name)), nullif(state, '')));
  end if;
  if updates ->> 'phone_e164' = '' then
    updates := updates || '{"phone_e164": null}';
  end if;
  if updates ? 'email' then
    updates := updates || jsonb_build_object('email', lower(trim(updates ->> 'email')));
  end if;
  return updates;
end $$;

-- Gives an account another email address to sign in with. Whoever has the old address can't get in any more.
create function staff.move_sign_in(account uuid, address text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- Somebody may have signed up with this address though it isn't theirs.
  delete from auth.users stranger
  where email = address and not exists (select from staff.people where auth_user_id = stranger.id);
  update auth.users set email = address, encrypted_password = null, email_confirmed_at = null, updated_at = now()
  where id = account;
  update auth.identities set identity_data = identity_data || jsonb_build_object('email', address)
  where user_id = account and provider = 'email';
  delete from auth.one_time_tokens where user_id = account;
  delete from auth.sessions where user_id = account;
  delete from public.device_tokens where user_id = account;
  update staff.people set signed_out_at = clock_timestamp(), google_linked = false, google_email = null
  where auth_user_id = account;
exception when unique_violation then
  raise exception '% already belongs to another user.', address;
end $$;
revoke execute on function staff.move_sign_in from public;

create function public.admin_update_user(p_target_bubble_id text, p_updates jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  details constant text[] := array['first_name', 'last_name', 'full_name', 'email', 'phone', 'phone_e164', 'home_address',
    'home_state_id', 'home_division', 'gender', 'primary_role', 'approved_roles', 'authorized_regions', 'disabled',
    'level_display', 'user_level'];
  me staff.people := caller.person();
  before staff.people;
  after staff.people;
  updates jsonb;
  foreign_column text;
  assignments text;
  changes text[];
  moves_sign_in boolean;
begin
  perform caller.must(staff.manages_people(me));
  select key into foreign_column from jsonb_object_keys(p_updates) key
  where key <> all (details) and key not in (select name from staff.rights()) limit 1;
  if foreign_column is not null then
    raise exception 'The column % cannot be changed here', foreign_column using errcode = '42501';
  end if;

  select * into before from staff.people where bubble_user_id = p_target_bubble_id for no key update;
  if not found then
    raise exception 'There is no such user' using errcode = 'P0002';
  end if;
  updates := staff.settled(p_updates);
  after := jsonb_populate_record(before, updates);
  -- The full name is put together here, as one manager may correct the first name while another corrects the last.
  if updates ?| array['first_name', 'last_name'] then
    after.full_name := concat_ws(' ', after.first_name, after.last_name);
    updates := updates || jsonb_build_object('full_name', after.full_name);
  end if;
  perform staff.check_access_change(me, before, after);
  -- A manager who may not move the sign-in may have corrected the record before. Then somebody else sends the same address
  -- again.
  moves_sign_in := updates ? 'email' and staff.sign_in_follows(before)
    and exists (select from auth.users where id = before.auth_user_id and email <> after.email);
  if moves_sign_in or lower(after.email) is distinct from lower(before.email) then
    if before.auth_user_id is null then
      raise exception 'This account still signs in with its email address, so it can''t be changed here.';
    elsif exists (
      select from staff.people other left join auth.users account on account.id = other.auth_user_id
      where other.id <> before.id and after.email in (lower(other.email), account.email)
    ) then
      raise exception '% already belongs to another user.', after.email;
    elsif moves_sign_in then
      perform staff.move_sign_in(before.auth_user_id, after.email);
    end if;
  end if;

  select array_agg(key order by key), string_agg(format('%1$I = ($1).%1$I', key), ', ') into changes, assignments
  from jsonb_object_keys(updates) key
  where to_jsonb(after) -> key is distinct from to_jsonb(before) -> key or moves_sign_in and key = 'email';
  if changes is null then
    return;
  end if;
  perform activity.start('rpc_action', 'user_updated',
    format('Changed %s: %s', before.full_name, replace(array_to_string(changes, ', '), '_', ' ')),
    'user', before.bubble_user_id, before.id,
    (select jsonb_object_agg(key, jsonb_build_array(to_jsonb(before) -> key, to_jsonb(after) -> key))
      from unnest(changes) key where key in (select name from staff.rights()) or key in ('user_level', 'disabled')));
  execute format('update staff.people set %s, updated_at = now() where id = ($1).id', assignments) using after;
end $$;

-- Sets somebody's rights for the audit feed and tech support. Null leaves a right as it is.
create function public.rpc_user_update_audit_flags(
  p_user_id uuid, p_audit_review boolean default null, p_audit_review_payload boolean default null,
  p_tech_support boolean default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare person staff.people;
begin
  perform caller.must(staff.grants_admin(caller.person()));
  select * into person from staff.people where id = p_user_id for no key update;
  if not found then
    return '{"ok": false, "error": {"message": "There is no such user."}}';
  elsif person.user_level > (caller.person()).user_level then
    return '{"ok": false, "error": {"message": "This person''s access level is above yours, so you can''t change their access."}}';
  end if;
  perform activity.start('rpc_action', 'audit_rights_updated', 'Changed audit feed access: ' || person.full_name,
    'user', person.bubble_user_id, person.id, jsonb_strip_nulls(jsonb_build_object('p_audit_review', p_audit_review,
      'p_audit_review_payload', p_audit_review_payload, 'p_tech_support', p_tech_support)));
  update staff.people
  set p_audit_review = coalesce(rpc_user_update_audit_flags.p_audit_review, people.p_audit_review),
    p_audit_review_payload = coalesce(rpc_user_update_audit_flags.p_audit_review_payload, people.p_audit_review_payload),
    p_tech_support = coalesce(rpc_user_update_audit_flags.p_tech_support, people.p_tech_support),
    updated_at = now()
  where id = person.id;
  return '{"ok": true}';
end $$;
