-- More places on the site maps of dispatched events that run now or are still to come, a little away from the crews' posts.
with places as (
  select e.bubble_id as event, (v.full_address::jsonb ->> 'lat')::double precision as lat,
    (v.full_address::jsonb ->> 'lng')::double precision as lng
  from demo_events e join venues v on v.bubble_id = e.venue and v.full_address like '{%'
  where e.use_cad and e.end_date > now()
), points as (
  insert into incident_locations (event, name, lat, lng, location_type, location_subtype, zone_grid, description)
  select event, name, lat + north, lng + east, type, subtype, zone, description
  from places, (values
    ('Hydration East', 0.0021, 0.0024, 'poi', 'hydration', 'D1', 'Water and shade'),
    ('Bag Check', 0.0024, -0.0022, 'poi', 'bag_check', 'A1', 'Left of the main gate'),
    ('Response Point 7', -0.0023, 0.0025, 'response', null, 'D4', 'Bike team'),
    ('Mile 1', -0.0026, -0.0021, 'poi', 'mile_marker', 'A4', null),
    ('Start and Finish', -0.0024, 0.0002, 'poi', 'start_finish', 'B4', 'Medical cart behind the arch')
  ) point (name, north, east, type, subtype, zone, description)
)
insert into cad_reference_locations (event_id, name, location_subtype, geometry_type, coordinates, stroke_color,
  stroke_width, stroke_dash)
select event, 'Course', 'course', 'LineString', jsonb_build_array(
    jsonb_build_array(lng + 0.0002, lat - 0.0024), jsonb_build_array(lng - 0.0021, lat - 0.0026),
    jsonb_build_array(lng - 0.0024, lat + 0.0020), jsonb_build_array(lng + 0.0026, lat + 0.0022),
    jsonb_build_array(lng + 0.0024, lat - 0.0022), jsonb_build_array(lng + 0.0002, lat - 0.0024)
  ), '#C22026', 3, 'dashed'
from places;
