-- The crews' posts at dispatched events that run now or are still to come, around the venue's pin on the map.
with places as (
  select e.bubble_id as event, (v.full_address::jsonb ->> 'lat')::double precision as lat,
    (v.full_address::jsonb ->> 'lng')::double precision as lng
  from demo_events e join venues v on v.bubble_id = e.venue and v.full_address like '{%'
  where e.use_cad and e.end_date > now()
), posts as (
  insert into incident_locations (event, name, lat, lng, location_type, zone_grid, description)
  select event, name, lat + north, lng + east, type, zone, description
  from places, (values
    ('Main Treatment Tent', 0.0004, 0.0002, 'medical_facility', 'B2', 'Behind the north entrance'),
    ('Post 1', 0.0009, -0.0008, 'staging', 'A1', 'At the north gate'),
    ('Post 2', -0.0008, 0.0010, 'staging', 'C3', 'Beside the south stairs'),
    ('Dock 3', -0.0003, -0.0012, 'access', 'C1', 'Ambulances enter here')
  ) post (name, north, east, type, zone, description)
)
insert into cad_reference_locations (event_id, name, location_subtype, geometry_type, coordinates, fill_color, fill_opacity,
  stroke_color, stroke_width)
select event, name, 'zone', 'Polygon', jsonb_build_array(
    jsonb_build_array(lng - 0.0015, lat + south), jsonb_build_array(lng + 0.0015, lat + south),
    jsonb_build_array(lng + 0.0015, lat + south + 0.0012), jsonb_build_array(lng - 0.0015, lat + south + 0.0012)
  ), color, 0.2, color, 2
from places, (values ('North zone', 0.0, '#3B82F6'), ('South zone', -0.0012, '#F59E0B')) zone (name, south, color);

update incident_locations l set linked_medical_facility = f.bubble_id
from medical_facilities f join demo_events e on e.bubble_id = f.event
where f.event = l.event and f.facility_name = l.name and l.linked_medical_facility is null;
