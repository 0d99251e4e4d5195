-- The photos are in the folder `files`.
with post (who, photo, caption, status, reason, age, place) as (values
  ('Grace', 'dawn', 'Morning set-up at the half marathon. Coffee first.', 'approved', null, interval '3 hours', 'Palisade Stadium'),
  ('Owen', 'carts', 'Carts are charged and lined up.', 'approved', null, interval '9 hours', null),
  ('Hana', 'rain', 'Rain plan in action.', 'approved', null, interval '1 day', 'Saltmarsh Fairgrounds'),
  ('Dario', 'stage', 'Sound check. Dispatch can hear everything.', 'approved', null, interval '2 days', 'Lantern Park Bandshell'),
  ('Milo', 'field', 'Checked twice, zipped once.', 'approved', null, interval '4 days', null),
  ('Marcus', 'crew', 'Hour nine, still smiling.', 'approved', null, interval '6 days', null),
  ('Sofia', 'dawn', 'Same sunrise, other side of the river.', 'approved', null, interval '9 days', null),
  ('Uma', 'carts', 'Fresh off the truck.', 'approved', null, interval '12 days', null),
  ('Maya', 'crew', 'First save of the season', 'pending', null, interval '50 minutes', null),
  ('Owen', 'stage', null, 'pending', null, interval '20 minutes', 'Ironbridge Arena'),
  ('Maya', 'field', 'Look who came by the tent', 'rejected', 'A patient is in the picture.', interval '5 days', null)
)
insert into feed_posts (author_id, image_url, caption, status, rejection_reason, created_at, location_name)
select p.auth_user_id, '/storage/v1/object/public/feed-images/demo/' || photo || '.jpg', caption, status, reason,
  now() - age, place
from post join staff.people p on p.first_name = who and p.auth_user_id is not null
order by age desc;

insert into feed_likes (post_id, user_id)
select post.id, p.auth_user_id from feed_posts post, staff.people p
where post.status = 'approved' and p.auth_user_id is not null and p.auth_user_id <> post.author_id and not p.disabled
  and p.user_level > 1 and (length(post.caption) + length(p.full_name)) % 3 > 0;

insert into feed_comments (post_id, author_id, text, created_at)
select post.id, p.auth_user_id, comment.text, post.created_at + interval '20 minutes'
from (values ('Morning set-up%', 'Dario', 'Save me a cup!'), ('Morning set-up%', 'Hana', 'That light though.'),
  ('Hour nine%', 'Grace', 'Best crew.')) comment (caption, who, text)
join feed_posts post on post.caption like comment.caption join staff.people p on p.first_name = who;
