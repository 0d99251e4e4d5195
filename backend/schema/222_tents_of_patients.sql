-- A tent can't be deleted while charts name it, or nobody could see where the patients are.
create function public.keep_tents_of_patients() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.charts where treatment_facility = old.bubble_id and is_deleted is not true)
    and exists (select from public.events where bubble_id = old.event)
  then
    raise exception 'Patients were treated at this facility, so it can''t be deleted.' using errcode = 'P0001';
  end if;
  return old;
end $$;
create trigger keep_tents_of_patients before delete on public.medical_facilities
  for each row execute function public.keep_tents_of_patients();

-- A tent stays at its event and keeps its id, as charts and shifts name it by this id.
create function public.keep_tent_in_place() returns trigger language plpgsql set search_path = '' as $$
begin
  raise exception 'A facility can''t move to another event. Add a new one there.' using errcode = '42501';
end $$;
create trigger keep_tent_in_place before update on public.medical_facilities
  for each row when (current_user = 'authenticated'
    and (new.event, new.bubble_id) is distinct from (old.event, old.bubble_id))
  execute function public.keep_tent_in_place();
