insert into reference_inservices (id, slug, title, description, version, pdf_url, created_at) values
  ('8a000000-0000-4000-8000-000000000001', 'epinephrine', 'Epinephrine for Anaphylaxis',
    'When to give it, how much, and what to watch for in adults and children.', '2',
    '/storage/v1/object/public/inservice-documents/epinephrine.pdf', now() - interval '60 days'),
  ('8a000000-0000-4000-8000-000000000002', 'heat-illness', 'Heat Illness at Outdoor Events',
    'From cramps to heat stroke: who cools down in the tent and who leaves by ambulance.', '1', null,
    now() - interval '20 days');

insert into reference_inservice_sections (inservice_id, sort_order, title, content, key_point, icon) values
  ('8a000000-0000-4000-8000-000000000001', 1, 'Recognize It',
    E'• Hives, swelling or flushing\n• Trouble breathing or a hoarse voice\n• Dizziness or a weak pulse\n• Vomiting after a sting, a meal or a drug',
    'Two body systems together are anaphylaxis. Don''t wait for a third.', 'eye-outline'),
  ('8a000000-0000-4000-8000-000000000001', 2, 'Give It',
    E'☐ Check the name, the dose and the date\n☐ Adults: 0.3 mg into the outer thigh\n☐ Children under 30 kg: 0.15 mg\n☐ Hold for three seconds, then note the time',
    null, 'medkit-outline'),
  ('8a000000-0000-4000-8000-000000000001', 3, 'Stay With Them',
    E'☐ Lay them down with their legs raised\n☐ Take vital signs every five minutes\n☐ Give a second dose after five minutes without change',
    'Everybody who got a dose goes to a hospital.', 'pulse-outline'),
  ('8a000000-0000-4000-8000-000000000002', 1, 'Who Is at Risk',
    E'• Children and people over 65\n• Whoever drank alcohol or danced for hours\n• Staff in heavy gear', null, 'sunny-outline'),
  ('8a000000-0000-4000-8000-000000000002', 2, 'Cool First',
    E'☐ Shade, and as few clothes as possible\n☐ Ice packs to the neck, armpits and groin\n☐ Measure the temperature again after ten minutes',
    'Confused and hot is heat stroke: cool first, move second.', 'snow-outline');

-- Owen has completed an in-service, and it was countersigned.
with completion as (
  insert into reference_inservice_completions (user_id, inservice_id, version, provider_name, certification_level,
    completed_at, signature_data)
  select auth_user_id, '8a000000-0000-4000-8000-000000000001', '2', full_name, 'Paramedic', now() - interval '30 days',
    'M 120.0 220.0 L 160.0 140.0 L 220.0 150.0 L 230.0 230.0 L 170.0 250.0 L 120.0 220.0 M 280.0 170.0 L 310.0 240.0 L 340.0 180.0 L 370.0 240.0 L 410.0 160.0 L 520.0 210.0 L 660.0 190.0'
  from staff.people where email = 'owen@sentrova.test'
  returning id
)
insert into reference_inservice_supervisor_signoffs (completion_id, status, supervisor_name, signed_at)
select id, 'signed', 'Elena Brooks', now() - interval '29 days' from completion;
