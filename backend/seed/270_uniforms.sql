-- What the store sells, a vest that only managers hand out, and a shirt that is no longer sold. The pictures are in the
-- folder `files`.
insert into uniforms.products (bubble_id, name, item_number, price, cost, image, has_size, available_sizes, available_colors,
  is_purchasable, status, description)
select 'demo_product_' || item, name, item, price, cost, '/storage/v1/object/public/product-images/demo/' || picture || '.jpg',
  cardinality(sizes) > 0, sizes, colors, price > 0, status, about
from (values
  ('FP-100', 'Field Polo', 3200, 1450, 'polo', '{S,M,L,XL,2XL}'::text[], '{Navy,Black}'::text[], 'Active',
    'Breathes on long days. Embroidered cross, two buttons, hem long enough to stay tucked in.'),
  ('TS-210', 'Medic T-Shirt', 1800, 650, 'tee', '{XS,S,M,L,XL,2XL,3XL}', '{}', 'Active',
    'Heavy cotton, with MEDIC across front and back.'),
  ('SJ-300', 'Softshell Jacket', 8900, 4700, 'softshell', '{S,M,L,XL}', '{}', 'Active',
    'Keeps the wind out and lets you move. Reflective chest stripe and two zipped pockets.'),
  ('RS-310', 'Rain Shell', 7400, 3900, 'rain', '{M,L,XL}', '{}', 'Active', 'High-visibility yellow, taped seams, hood.'),
  ('CP-400', 'Cargo Pants', 5600, 2800, 'pants', '{XS,S,M,L,XL,2XL,3XL}', '{Navy,Black}', 'Active',
    'Eight pockets, one of them sized for trauma shears.'),
  ('BC-500', 'Ball Cap', 1600, 520, 'cap', '{}', '{Navy,Red}', 'Active', 'One size fits all.'),
  ('RV-600', 'Reflective Vest', 0, 900, 'vest', '{}', '{}', 'Active', 'Handed out at the event.'),
  ('TS-190', 'Medic T-Shirt (2019)', 1500, 600, 'tee', '{M,L}', '{}', 'Inactive', null)
) product (item, name, price, cost, picture, sizes, colors, status, about);
