-- The older app's events, from which phones learn where the firm works.

create view legacy."Event" with (security_barrier) as
select bubble_id as _id, event_name as "Event Name", start_date as "Start Date", end_date as "End Date", venue as "Venue",
  created_date as "Created Date"
from public.events
where (select legacy.is_staff());

grant select on legacy."Event" to legacy_app;
