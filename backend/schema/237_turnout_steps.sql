-- Handing equipment out and taking it back. Each step is logged together with what it changes.

-- Checks who witnesses that a narcotics kit changes hands, and their signature.
create function turnout.witness(witness_id text, signature text, holder text) returns staff.people
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant staff.people := caller.person();
  witness staff.people;
begin
  if coalesce(witness_id, '') = '' then
    raise exception 'A verified witness is required to hand over a narcotics kit.';
  elsif witness_id in (me.bubble_user_id, holder) then
    raise exception 'The witness must be a different person from the issuing supervisor and the receiving crew member.';
  end if;
  select * into witness from staff.people p where bubble_user_id = witness_id and not staff.is_gone(p);
  if witness.id is null then
    raise exception 'Only active staff can witness this.';
  -- A signature has the form in which the signature screen draws it. The event's log draws it again.
  elsif signature is null or (' ' || signature) !~ '^( [ML]( -?\d{1,5}(\.\d+)?){2})+$' or length(signature) > 200000 then
    raise exception 'The witness must provide a signature.';
  end if;
  witness.full_name := coalesce(nullif(witness.full_name, ''), 'Unknown');
  return witness;
end $$;

create function turnout.log(
  held public.crew_turnouts, request_id uuid, action text, details text, changes jsonb default null,
  witness staff.people default null, signature text default null
) returns void language sql security definer set search_path = '' as $$
  insert into public.crew_turnout_logs (turnout_id, event_id, provider_id, action, details, changes, actor_id, actor_name,
    witness_id, witness_name, witness_signature, request_id)
  select held.id, held.event_id, held.provider_id, action, details, changes, me.bubble_user_id, me.full_name,
    witness.bubble_user_id, witness.full_name, signature, request_id
  from caller.person() me
$$;

create function turnout.is_done(held public.crew_turnouts, request_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.crew_turnout_logs l where l.turnout_id = held.id and l.request_id = is_done.request_id)
$$;

create function turnout.items(held public.crew_turnouts) returns text language sql immutable set search_path = '' as $$
  select coalesce(nullif(concat_ws(', ', 'Radio ' || held.radio_number, case when held.medical_bag then 'Medical Bag' end,
    case when held.aed then 'AED' end, case when held.wheelchair then 'Wheelchair' end,
    case when held.narcotics_kit then 'Narcotics Kit' end), ''), 'no items')
$$;

-- The equipment that the caller has to return before they go home, even if it is from an event where they worked just
-- before. Null if there is none.
create function public.get_my_equipment(p_event_id text) returns text
language sql stable security definer set search_path = '' as $$
  select string_agg(turnout.items(held), ', ' order by held.issued_at)
  from caller.person() me join public.crew_turnouts held on held.provider_id = me.bubble_user_id
  where turnout.items(held) <> 'no items' and (held.event_id = p_event_id or held.event_id in (
    select event from public.shifts where provider = me.bubble_user_id and clock_out > now() - interval '12 hours'
  ))
$$;

create function turnout.changes(before public.crew_turnouts, after public.crew_turnouts) returns jsonb
language sql immutable set search_path = '' as $$
  select jsonb_object_agg(field, jsonb_build_object('old', to_jsonb(before) -> field, 'new', to_jsonb(after) -> field))
  from unnest('{radio_number,radio_attachment,medical_bag,aed,wheelchair,narcotics_kit}'::text[]) field
  where to_jsonb(before) -> field is distinct from to_jsonb(after) -> field
$$;

-- Hands equipment to somebody, or changes what they have. Only the named items change, so that two supervisors who do this
-- at once don't undo each other's changes. An empty text removes an item.
create function public.save_crew_turnout(
  p_request_id uuid, p_event_id text, p_provider_id text, p_changes jsonb, p_witness_id text default null,
  p_witness_signature text default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  me constant staff.people := caller.person();
  provider staff.people;
  witness staff.people;
  before public.crew_turnouts;
  after public.crew_turnouts;
  is_new boolean;
begin
  perform caller.must(caller.runs_units());
  select * into provider from staff.people p where bubble_user_id = p_provider_id and not staff.is_gone(p);
  if provider.id is null then
    raise exception 'Only active staff can be given equipment.';
  end if;
  provider.full_name := coalesce(nullif(provider.full_name, ''), 'Unknown');
  insert into public.crew_turnouts (event_id, provider_id, issued_by) values (p_event_id, p_provider_id, me.bubble_user_id)
  on conflict (event_id, provider_id) do nothing;
  is_new := found;
  select * into before from public.crew_turnouts where event_id = p_event_id and provider_id = p_provider_id
  for no key update;
  if turnout.is_done(before, p_request_id) then
    return;
  end if;

  after := jsonb_populate_record(before, coalesce((
    select jsonb_object_agg(key, case when trim(value #>> '{}') <> '' then value end) from jsonb_each(p_changes)
    where key in ('radio_number', 'radio_attachment', 'medical_bag', 'aed', 'wheelchair', 'narcotics_kit', 'vehicle_id',
      'care_level', 'transport_capability')
  ), '{}'));
  -- The vehicle stays on record when everything else is returned, so it counts as issued only if it is named again.
  if before.status = 'returned' and turnout.items(after) = 'no items'
    and coalesce(trim(p_changes ->> 'vehicle_id'), '') = ''
  then
    raise exception '% has returned everything. Enter what you are issuing now.', provider.full_name;
  elsif before.narcotics_kit and not after.narcotics_kit then
    raise exception 'To return an issued kit, use "Return" with a witness.';
  elsif (p_changes ->> 'narcotics_kit')::boolean and before.narcotics_kit then
    raise exception '% already has a narcotics kit.', provider.full_name;
  elsif after.narcotics_kit and not before.narcotics_kit then
    witness := turnout.witness(p_witness_id, p_witness_signature, holder => p_provider_id);
    after.narcotics_sign_in := now();
    after.narcotics_witness_id := witness.bubble_user_id;
    after.narcotics_witness_name := witness.full_name;
    after.narcotics_witness_signature := p_witness_signature;
  end if;

  update public.crew_turnouts t
  set provider_name = provider.full_name, radio_number = after.radio_number, radio_attachment = after.radio_attachment,
    medical_bag = after.medical_bag, aed = after.aed, wheelchair = after.wheelchair, narcotics_kit = after.narcotics_kit,
    narcotics_sign_in = after.narcotics_sign_in, narcotics_witness_id = after.narcotics_witness_id,
    narcotics_witness_name = after.narcotics_witness_name,
    narcotics_witness_signature = after.narcotics_witness_signature, vehicle_id = after.vehicle_id,
    care_level = after.care_level, transport_capability = after.transport_capability,
    -- Whoever is no longer in the crew keeps the unit that is on record.
    unit_bubble_id = case when crew.provider_id is null then t.unit_bubble_id else crew.assigned_unit end,
    unit_id_searchable = case when crew.provider_id is null then t.unit_id_searchable else crew.unit_id_searchable end,
    status = 'active', issued_by = me.bubble_user_id, issued_by_name = me.full_name, updated_at = now()
  from (select) one left join turnout.crew(p_event_id) crew on crew.provider_id = p_provider_id
  where t.id = before.id returning t.* into after;

  perform turnout.log(after, p_request_id, case when is_new then 'issued' else 'modified' end,
    case when is_new then 'Issued to ' else 'Modified for ' end || provider.full_name || ': ' || turnout.items(after),
    changes => case when not is_new then turnout.changes(before, after) end, witness => witness);
  if witness.id is not null then
    perform turnout.log(after, p_request_id, 'narcotics_signed_in',
      'Narcotics kit signed in — witness: ' || witness.full_name, witness => witness, signature => p_witness_signature);
  end if;
end $$;

-- Takes back what somebody carries, all or some of it: radio_number, medical_bag, aed, wheelchair, narcotics_kit.
create function public.return_crew_equipment(
  p_request_id uuid, p_turnout_id uuid, p_items text[], p_witness_id text default null,
  p_witness_signature text default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  labels constant jsonb := '{"radio_number": "Radio", "medical_bag": "Medical Bag", "aed": "AED",
    "wheelchair": "Wheelchair", "narcotics_kit": "Narcotics Kit"}';
  me constant staff.people := caller.person();
  held public.crew_turnouts;
  carried text[];
  returned text[];
  witness staff.people;
  is_all boolean;
  item text;
begin
  perform caller.must(caller.runs_units());
  select * into held from public.crew_turnouts where id = p_turnout_id for no key update;
  if held.id is null then
    raise exception 'This equipment is not on record.' using errcode = 'P0002';
  elsif turnout.is_done(held, p_request_id) then
    return;
  end if;
  carried := array(
    select key from jsonb_each(to_jsonb(held)) where labels ? key and value not in ('null', 'false', '""')
  );
  returned := array(select unnest(p_items) intersect select unnest(carried));
  if returned = '{}' or 'narcotics_kit' = any (p_items) and not held.narcotics_kit then
    raise exception 'This has already been returned.';
  end if;
  if 'narcotics_kit' = any (returned) then
    witness := turnout.witness(p_witness_id, p_witness_signature, holder => held.provider_id);
  end if;
  is_all := returned @> carried;

  update public.crew_turnouts
  set radio_number = case when 'radio_number' = any (returned) then null else radio_number end,
    radio_attachment = case when is_all or 'radio_number' = any (returned) then null else radio_attachment end,
    medical_bag = medical_bag and not 'medical_bag' = any (returned),
    aed = aed and not 'aed' = any (returned),
    wheelchair = wheelchair and not 'wheelchair' = any (returned),
    narcotics_kit = narcotics_kit and not 'narcotics_kit' = any (returned),
    narcotics_sign_out = case when witness.id is null then narcotics_sign_out else now() end,
    narcotics_return_witness_id = coalesce(witness.bubble_user_id, narcotics_return_witness_id),
    narcotics_return_witness_name = coalesce(witness.full_name, narcotics_return_witness_name),
    narcotics_return_witness_signature = case
      when witness.id is null then narcotics_return_witness_signature else p_witness_signature end,
    status = case when is_all then 'returned' else status end,
    returned_at = case when is_all then now() else returned_at end,
    returned_by = case when is_all then me.bubble_user_id else returned_by end,
    returned_by_name = case when is_all then me.full_name else returned_by_name end,
    updated_at = now()
  where id = held.id;

  if is_all then
    perform turnout.log(held, p_request_id, 'returned', 'All equipment returned for ' || held.provider_name);
  end if;
  foreach item in array p_items loop
    continue when not item = any (returned) or is_all and item <> 'narcotics_kit';
    perform turnout.log(held, p_request_id, case item when 'narcotics_kit' then 'narcotics_signed_out' else 'returned' end,
      case when is_all then 'Narcotics kit returned — witness: ' || witness.full_name
        else (labels ->> item) || ' returned for ' || held.provider_name end,
      witness => case when item = 'narcotics_kit' then witness end,
      signature => case when item = 'narcotics_kit' then p_witness_signature end);
  end loop;
end $$;
