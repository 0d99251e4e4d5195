-- The life of a chart, from top to bottom: what can change, and what each change brings with it, in this order. Every change
-- goes through here, whether it comes from a phone, a procedure, a server function or an import. Longer steps are functions
-- in the files of their topics. What a phone may change is checked by the triggers called `guard`, which run first.

create function charting.length_of(chart public.charts) returns integer language sql stable set search_path = '' as $$
  select length((to_jsonb(chart) - 'raw_bubble_data')::text)
$$;

create function charting.live() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  -- A full chart still takes short entries, so that its patient can be discharged and a dose corrected.
  if auth.uid() is not null and charting.length_of(new) > 500000
    and (tg_op = 'INSERT' or charting.length_of(new) > charting.length_of(old) + 5000) then
    raise exception 'This chart is full. Shorten your text or the chart''s notes, and try again.'
      using errcode = '22001';
  end if;

  -- A patient is taken in.
  if tg_op = 'INSERT' then
    if new.unknown_pseudonym is not null and new.reference_event is not null then
      new := charting.name_unknown(new);
    end if;
    new.met_by_unit := case when new.arrival_method = 'field_contact' then new.transport_unit_id end;
    return new;
  end if;
  if auth.uid() is not null then
    -- Somebody wants the chart deleted, and others who go on with it may not know.
    if old.deletion_status = 'pending' and new.deletion_status = 'pending' then
      new := charting.withdraw_deletion(old, new);
    end if;
    if new.consult_requested and old.consult_requested is not true then
      new := charting.call_physicians(new);
    end if;
    -- If dispatch renames the crew, nobody has written about the patient.
    if new.met_by_unit is not distinct from old.met_by_unit then
      new.changed_at := now();
    end if;
  end if;

  -- The patient belongs to another event now. No crew there has met them, though one may have the same call sign.
  if new.reference_event is distinct from old.reference_event then
    new.met_by_unit := null;
  end if;

  -- Until somebody enters who takes the patient to the hospital, `transport_unit_id` names the crew that met them.
  if new.met_by_unit is distinct from old.met_by_unit and new.transport_unit_id = old.met_by_unit
    and coalesce(new.offsite_transport_agency, '') = '' then
    new.transport_unit_id := new.met_by_unit;
  end if;

  -- A request for another tent ends when the patient has come there, or when their care has ended.
  if new.transfer_requested and old.transfer_requested and (
    nullif(new.treatment_facility, '') <> nullif(old.treatment_facility, '')
      or new.disposition <> coalesce(old.disposition, '')
  ) then
    new.transfer_requested := false;
  end if;

  -- Whoever waits for an ambulance is in care, even after a disposition. If they no longer wait, or the chart is completed,
  -- the time of their disposition counts again.
  if new.pending_transport and old.pending_transport is not true then
    new.discharge_time := null;
  elsif old.pending_transport and (new.pending_transport is not true or new.chart_status = 'completed')
    and new.disposition <> '' then
    new.discharge_time := coalesce(new.discharge_time, new.disposition_at);
  end if;

  -- The patient is back in care, and another patient wears their wristband by now.
  if new.discharge_time is null and old.discharge_time is not null and exists (
    select from public.charts where reference_event = new.reference_event and wristband_id = new.wristband_id
      and discharge_time is null and is_deleted is not true and id <> new.id
  ) then
    new.wristband_id := null;
  end if;

  -- The chart is completed or opened again. An import brings charts as they are.
  if new.chart_status is distinct from old.chart_status and auth.uid() is not null then
    new := case when new.chart_status = 'completed' then charting.complete(new) else charting.reopen(old, new) end;
  end if;
  return new;
end $$;
create trigger live before insert or update on public.charts for each row execute function charting.live();

create function charting.live_on() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if new.reference_event is distinct from old.reference_event then
    perform charting.note_step(new.id, 'moved', left(concat_ws(' ', 'from', old.reference_event, 'to',
      new.reference_event), 200));
  end if;
  -- The patient has come to another tent, even if nobody has scanned a code there.
  if new.treatment_facility <> coalesce(old.treatment_facility, '') then
    perform charting.note_step(new.id, 'received', left(facility_name, 200))
    from public.medical_facilities where bubble_id = new.treatment_facility;
  end if;
  if new.patient_care_team <> old.patient_care_team then
    perform chat.let_care_team_in(array[new.id::text, new.bubble_id], new.patient_care_team);
  end if;
  if new.deletion_status is distinct from old.deletion_status and new.deletion_status is not null then
    perform charting.note_step(new.id, case new.deletion_status when 'pending' then 'deletion_requested'
      else 'deletion_' || new.deletion_status end);
  end if;
  perform charting.note_facts(old, new);
  perform charting.note_disposition(old, new);
  perform reports.follow_chart(old, new);
  return null;
end $$;
create trigger live_on after update on public.charts for each row execute function charting.live_on();

-- The records of a chart ---------------------------------------------------------------------------------------------------

-- Records are added, corrected or deleted only while their chart is open. This waits if somebody is completing the chart
-- right now.
create function charting.live_record() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  chart public.charts;
  is_stored boolean := false;
begin
  select * into chart from public.charts where id = case when tg_op = 'DELETE' then old.chart_id
    else new.chart_id end for no key update;
  if chart.is_deleted or chart.chart_status = 'completed' then
    -- A phone that got no answer sends a record again. If the chart was closed since, nobody must read that it lacks a
    -- record which it has.
    if tg_op = 'INSERT' then
      execute format('select exists (select from public.%I where id = $1 and chart_id = $2)', tg_table_name)
        into is_stored using new.id, new.chart_id;
    elsif tg_op = 'UPDATE' then
      is_stored := to_jsonb(new) = to_jsonb(old);
    end if;
    if is_stored then
      return new;
    end if;
  end if;
  if chart.is_deleted then
    raise exception 'This chart was deleted';
  elsif chart.chart_status = 'completed' then
    raise exception 'This chart is completed. Re-open it to change it.';
  -- A phone that got no answer finds the record by its id.
  elsif tg_op = 'UPDATE' and (new.id, new.chart_id) <> (old.id, old.chart_id) then
    raise exception 'A record keeps its id and its patient' using errcode = '42501';
  -- Signatures are pictures, so they may be longer.
  elsif tg_op <> 'DELETE' and length(to_jsonb(new)::text)
    > (case tg_table_name when 'chart_signatures' then 3000000 else 300000 end) then
    raise exception 'This is too long' using errcode = '22001';
  end if;
  return case when tg_op = 'DELETE' then old else new end;
end $$;

-- Somebody who adds, changes or deletes a record goes on with the chart, which ends a request to delete it.
create function charting.live_in_chart() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if new is distinct from old then
    update public.charts set changed_at = now()
    where id = coalesce(new.chart_id, old.chart_id) and deletion_status = 'pending';
  end if;
  return null;
end $$;

-- A correction is logged with the person who made it. If the chart's notes mention the treatment, they get the correction
-- too.
create function charting.live_record_on() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  was constant jsonb := charting.content_of(to_jsonb(old));
  is_now constant jsonb := case when tg_op = 'UPDATE' then charting.content_of(to_jsonb(new)) end;
begin
  if is_now = was then
    return null;
  end if;
  perform charting.note_step(old.chart_id,
    substr(tg_table_name, length('chart_') + 1) || case when tg_op = 'UPDATE' then '_changed' else '_removed' end,
    charting.difference(was, is_now));
  if tg_table_name = 'chart_treatments' then
    perform charting.correct_notes(old, new);
  end if;
  return null;
end $$;

-- A protocol that has ended is part of the patient's notes from then on.
create function charting.live_protocol_on() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  perform charting.add_to_notes(new.chart_id, new.auto_narrative);
  return null;
end $$;
create trigger live_on after update on public.protocol_sessions for each row
  when (old.ended_at is null and new.ended_at is not null and new.auto_narrative <> '')
    execute function charting.live_protocol_on();

do $$ declare records text; begin
  foreach records in array
    '{chart_vitals,chart_treatments,chart_injuries,chart_signatures,chart_native_attachments,protocol_sessions}'::text[]
  loop
    execute format($sql$
      create trigger live before insert or update or delete on public.%I
        for each row when (auth.uid() is not null) execute function charting.live_record();
    $sql$, records);
  end loop;
  foreach records in array '{chart_vitals,chart_treatments,chart_injuries,chart_signatures,chart_native_attachments,
    protocol_sessions,guardian_authorizations}'::text[]
  loop
    execute format($sql$
      create trigger live_in_chart after insert or update or delete on public.%I
        for each row when (auth.uid() is not null) execute function charting.live_in_chart();
    $sql$, records);
  end loop;
  foreach records in array '{chart_vitals,chart_treatments,chart_injuries}'::text[] loop
    execute format($sql$
      create trigger live_on after update or delete on public.%I
        for each row when (auth.uid() is not null) execute function charting.live_record_on();
    $sql$, records);
  end loop;
end $$;

-- Last of all, what lists know of the patient --------------------------------------------------------------------------

create function charting.live_in_lists() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'charts' then
    perform charting.refresh_cards(array(select id from changed));
  else
    perform charting.refresh_cards(array(select distinct chart_id from changed));
  end if;
  return null;
end $$;
do $$ declare records text; begin
  foreach records in array '{charts,chart_treatments,guardian_authorizations}'::text[] loop
    execute format($sql$
      create trigger live_in_lists_new after insert on public.%1$I referencing new table as changed
        for each statement execute function charting.live_in_lists();
      create trigger live_in_lists_changed after update on public.%1$I referencing new table as changed
        for each statement execute function charting.live_in_lists();
    $sql$, records);
  end loop;
end $$;
create trigger live_in_lists_removed after delete on public.chart_treatments referencing old table as changed
  for each statement execute function charting.live_in_lists();
