-- What the search for addresses knows besides the venues: a few streets, and the towns where they lie.
create table platform.streets (
  name text not null,
  town text not null,
  state text not null,
  zip text not null,
  -- Of house number 1; the higher ones lie east of it.
  lat double precision not null,
  lng double precision not null
);

insert into platform.streets values
  ('Larkspur Avenue', 'Denver', 'CO', '80205', 39.7601, -104.9718),
  ('Old Mint Street', 'Denver', 'CO', '80202', 39.7480, -104.9950),
  ('Ropewalk Street', 'Brooklyn', 'NY', '11201', 40.7009, -73.9880),
  ('Ferry Slip Road', 'Brooklyn', 'NY', '11231', 40.6792, -74.0107),
  ('Trestle Avenue', 'Queens', 'NY', '11101', 40.7447, -73.9520),
  ('Signal Street', 'Manhattan', 'NY', '10019', 40.7651, -73.9872),
  ('Paddock Road', 'Yonkers', 'NY', '10704', 40.9182, -73.8650),
  ('Causeway Boulevard', 'Atlantic City', 'NJ', '08401', 39.3701, -74.4420),
  ('Glassworks Lane', 'Newark', 'NJ', '07105', 40.7282, -74.1573),
  ('Quarry Lane', 'Hartford', 'CT', '06120', 41.7858, -72.6655),
  ('Provost Walk', 'New Haven', 'CT', '06511', 41.3128, -72.9252),
  ('Foundry Row', 'Philadelphia', 'PA', '19107', 39.9546, -75.1690),
  ('Beacon Wharf', 'Boston', 'MA', '02210', 42.3498, -71.0430),
  ('Lakeline Drive', 'Chicago', 'IL', '60616', 41.8411, -87.6260),
  ('Cotton Press Road', 'Nashville', 'TN', '37203', 36.1521, -86.7893),
  ('Palmetto Pier Way', 'Miami', 'FL', '33132', 25.7850, -80.1868),
  ('Saddlemaker Street', 'Austin', 'TX', '78702', 30.2640, -97.7214),
  ('Redwood Terrace', 'San Francisco', 'CA', '94103', 37.7726, -122.4099);
