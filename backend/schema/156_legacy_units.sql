-- The older app's unit records, which the unit editor still writes.

create view legacy.unit with (security_barrier) as
select
  bubble_id as _id,
  unit_id_searchable as "UnitID_Searchable",
  status as "Status",
  event_id as "Event",
  post as "Post",
  unit_type as "🚑 Unit Type",
  asset_type as "📕 Asset Type",
  created_at as "Created Date",
  updated_at as "Modified Date"
from public.cad_units
where (select legacy.is_staff());

grant select, insert ("UnitID_Searchable", "Status", "Event", "Post", "🚑 Unit Type", "📕 Asset Type"),
  update ("UnitID_Searchable", "Status", "Event", "Post", "🚑 Unit Type", "📕 Asset Type") on legacy.unit to legacy_app;

create function legacy.write_unit() returns trigger language plpgsql security definer set search_path = '' as $$
declare me staff.people := dispatch.actor();
begin
  perform caller.must(not staff.is_gone(me) and (me.p_dispatch_console or me.p_event_ops));
  if tg_op = 'UPDATE' then
    -- A unit's crew reads the event's charts that name the unit's call sign. So only dispatch changes a unit's call sign or
    -- event.
    perform caller.must(me.p_dispatch_console
      or (new."UnitID_Searchable", new."Event") is not distinct from (old."UnitID_Searchable", old."Event"));
    -- The unit's status and post may have changed since the editor read them. They are written only if the editor changed
    -- them.
    update public.cad_units
    set unit_id_searchable = new."UnitID_Searchable", event_id = new."Event", unit_type = new."🚑 Unit Type",
      asset_type = new."📕 Asset Type", sync_source = 'legacy',
      status = case when new."Status" <> old."Status" then new."Status" else status end,
      post = case when new."Post" is distinct from old."Post" then new."Post" else post end
    where bubble_id = old._id;
    return new;
  end if;
  -- An editor that got no answer sends its new unit again, and gets the first one: two units with one call sign can't be
  -- told apart.
  select bubble_id into new._id from public.cad_units
  where event_id = new."Event" and unit_id_searchable = new."UnitID_Searchable" and sync_source = 'legacy'
    and created_at > now() - interval '2 minutes';
  if not found then
    insert into public.cad_units (bubble_id, unit_id_searchable, status, event_id, post, unit_type, asset_type, sync_source)
    values (
      legacy.new_id(),
      new."UnitID_Searchable", coalesce(new."Status", 'Available'), new."Event", new."Post", new."🚑 Unit Type",
      new."📕 Asset Type", 'legacy'
    )
    returning bubble_id into new._id;
  end if;
  return new;
end $$;
create trigger write_unit instead of insert or update on legacy.unit for each row execute function legacy.write_unit();
