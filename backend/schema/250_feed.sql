-- The staff's photo feed. A moderator lets each post through before others see it.

create schema feed;
grant usage on schema feed to authenticated, service_role;

create table public.feed_posts (
  id uuid primary key default gen_random_uuid(),
  author_id uuid not null constraint feed_posts_author_id_fkey references public.chat_users on delete cascade,
  image_url text not null check (length(image_url) <= 2000),
  -- The photo's path in the bucket "feed-images".
  image_path text generated always as (split_part(image_url, '/feed-images/', 2)) stored,
  caption text check (length(caption) <= 500),
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected', 'deleted')),
  rejection_reason text check (length(rejection_reason) <= 1000),
  visibility text not null default 'public' check (visibility in ('public', 'connections')),
  event_id text references public.events (bubble_id) on update cascade on delete set null,
  location_name text check (length(location_name) <= 300),
  location_lat double precision,
  location_lng double precision,
  -- Counts the author's changes, reports and decisions. Moderators decide only on the revision that they have seen.
  revision integer not null default 1,
  created_at timestamptz not null default now(),
  reviewed_by uuid references auth.users on delete set null,
  reviewed_at timestamptz
);
create index on public.feed_posts (status, created_at desc, id);
create index on public.feed_posts (author_id, created_at desc);

create table public.feed_likes (
  post_id uuid not null references public.feed_posts on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  primary key (post_id, user_id)
);

create table public.feed_comments (
  id uuid primary key default gen_random_uuid(),
  post_id uuid not null references public.feed_posts on delete cascade,
  author_id uuid not null
    constraint feed_comments_author_id_fkey references public.chat_users on delete cascade,
  text text not null check (length(trim(text)) between 1 and 2000),
  is_deleted boolean not null default false,
  created_at timestamptz not null default now()
);
create index on public.feed_comments (post_id, created_at, id);

create table public.feed_reports (
  id uuid primary key default gen_random_uuid(),
  post_id uuid not null references public.feed_posts on delete cascade,
  reporter_id uuid not null references auth.users on delete cascade,
  reason text not null default 'inappropriate' check (reason in ('inappropriate', 'removal_request')),
  details text check (length(details) <= 1000),
  status text not null default 'pending' check (status in ('pending', 'closed')),
  created_at timestamptz not null default now(),
  unique (post_id, reporter_id)
);

create function caller.moderates() returns boolean language sql stable set search_path = '' as $$
  select coalesce((caller.person()).user_level >= 6, false)
$$;

-- The people with whom the caller has connected.
create function caller.connections() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select case user_id when auth.uid() then other_id else user_id end from chat.connections
  where user_id = auth.uid() or other_id = auth.uid()
$$;

alter table public.feed_posts enable row level security;
create policy "staff see what they may" on public.feed_posts for select to authenticated using (
  (select caller.is_staff()) and (
    (select caller.moderates()) or author_id = (select auth.uid())
    or status = 'approved' and (visibility = 'public' or author_id in (select caller.connections()))
  )
);
-- Whoever sees a post can open its photo. So a post can only show a photo that its author has uploaded.
create policy "staff post" on public.feed_posts for insert to authenticated with check (
  (select caller.is_staff()) and author_id = (select auth.uid()) and starts_with(image_path, author_id || '/')
);
create policy "moderators decide, authors delete" on public.feed_posts for update to authenticated
  using ((select caller.moderates()) or author_id = (select auth.uid()));
revoke insert, update, delete, truncate on public.feed_posts from anon, authenticated;
grant insert (id, author_id, image_url, caption, event_id, location_name, location_lat, location_lng, visibility),
  update (status, rejection_reason, reviewed_by, reviewed_at) on public.feed_posts to authenticated;

alter table public.feed_likes enable row level security;
create policy "whoever sees the post" on public.feed_likes for select to authenticated
  using (exists (select from public.feed_posts where id = post_id));
create policy "one's own" on public.feed_likes for insert to authenticated
  with check (user_id = (select auth.uid()) and exists (select from public.feed_posts where id = post_id));
create policy "one's own back" on public.feed_likes for delete to authenticated using (user_id = (select auth.uid()));
revoke update, truncate on public.feed_likes from anon, authenticated;

alter table public.feed_comments enable row level security;
create policy "whoever sees the post" on public.feed_comments for select to authenticated
  using (exists (select from public.feed_posts where id = post_id));
create policy "one's own" on public.feed_comments for insert to authenticated
  with check (author_id = (select auth.uid()) and exists (select from public.feed_posts where id = post_id));
revoke insert, update, delete, truncate on public.feed_comments from anon, authenticated;
grant insert (id, post_id, author_id, text) on public.feed_comments to authenticated;

alter table public.feed_reports enable row level security;
create policy "moderators, and one's own" on public.feed_reports for select to authenticated
  using ((select caller.moderates()) or reporter_id = (select auth.uid()));
create policy "one's own" on public.feed_reports for insert to authenticated
  with check (reporter_id = (select auth.uid()) and exists (select from public.feed_posts where id = post_id));
revoke insert, update, delete, truncate on public.feed_reports from anon, authenticated;
grant insert (id, post_id, reporter_id, reason, details) on public.feed_reports to authenticated;

create function feed.close_reports(post uuid) returns void language sql security definer set search_path = '' as $$
  update public.feed_reports set status = 'closed' where post_id = post and status = 'pending'
$$;

-- The server sets who decided on a post, and when. A post that its author has deleted stays deleted.
create function feed.decide() returns trigger language plpgsql set search_path = '' as $$
begin
  -- Only changes that come directly from phones are checked. The feed's own procedures check theirs themselves.
  if current_user <> 'authenticated' then
    return new;
  elsif new.status = 'deleted' and old.author_id = auth.uid() then
    old.status := 'deleted';
    return old;
  elsif old.status = 'deleted' then
    raise exception 'This post was deleted by its author.';
  end if;
  perform caller.must(caller.moderates() and new.status in ('approved', 'rejected'));
  new.reviewed_by := auth.uid();
  new.reviewed_at := now();
  new.rejection_reason := case when new.status = 'rejected' then new.rejection_reason end;
  new.revision := old.revision + 1;
  perform feed.close_reports(new.id);
  return new;
end $$;
create trigger decide before update on public.feed_posts for each row execute function feed.decide();

-- A new report changes the post's revision, so that moderators have read every report that their decision closes.
create function feed.take_report() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.feed_posts set revision = revision + 1 where id = new.post_id;
  return null;
end $$;
create trigger take_report after insert on public.feed_reports for each row execute function feed.take_report();

-- Phones aren't told of a change in a post that they may no longer see, so they learn here that it is gone.
create table public.feed_withdrawals (
  post_id uuid primary key references public.feed_posts on delete cascade,
  withdrawn_at timestamptz not null default now()
);
alter table public.feed_withdrawals enable row level security;
create policy "staff" on public.feed_withdrawals for select to authenticated using ((select caller.is_staff()));
revoke insert, update, delete, truncate on public.feed_withdrawals from anon, authenticated;

create function feed.withdraw() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into public.feed_withdrawals (post_id) values (new.id)
  on conflict (post_id) do update set withdrawn_at = excluded.withdrawn_at;
  return null;
end $$;
create trigger withdraw after update of status on public.feed_posts for each row
  when (old.status = 'approved' and new.status <> 'approved') execute function feed.withdraw();

-- A post with a new caption waits for a moderator again, even if the phone says that the caption is the same.
create function public.edit_own_post(
  p_post_id uuid, p_caption text, p_event_id text, p_location_name text, p_location_lat float8, p_location_lng float8,
  p_caption_changed boolean
) returns void language plpgsql security definer set search_path = '' as $$
declare
  post public.feed_posts;
  is_new boolean;
begin
  select * into post from public.feed_posts
  where id = p_post_id and author_id = caller.account() and status <> 'deleted' for no key update;
  perform caller.must(found);
  is_new := p_caption_changed or coalesce(trim(p_caption), '') <> coalesce(post.caption, '');
  update public.feed_posts
  set caption = nullif(trim(p_caption), ''), location_name = nullif(p_location_name, ''),
    location_lat = p_location_lat, location_lng = p_location_lng, revision = revision + 1,
    event_id = (select bubble_id from public.events where bubble_id = p_event_id),
    status = case when is_new then 'pending' else post.status end,
    rejection_reason = case when not is_new then post.rejection_reason end
  where id = p_post_id;
end $$;

-- A page of posts with their authors, events, likes, comments and reports. `p_list` is 'feed', 'mine' or 'review'. Posts
-- that wait for review come oldest first, all others newest first.
create function public.feed_page(
  p_list text, p_limit integer default 20, p_created_at timestamptz default null, p_id uuid default null
) returns table (id uuid, author_id uuid, author_name text, author_role text, author_avatar text, image_url text,
  caption text, status text, rejection_reason text, visibility text, event_id text, event_name text, location_name text,
  location_lat float8, location_lng float8, revision integer, created_at timestamptz, like_count integer,
  comment_count integer, is_liked boolean, reports jsonb)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  return query
  select post.id, post.author_id, author.display_name, author.role, author.avatar_url, post.image_url, post.caption,
    post.status, post.rejection_reason, post.visibility, post.event_id, e.event_name, post.location_name,
    post.location_lat, post.location_lng, post.revision, post.created_at,
    (select count(*) from public.feed_likes l where l.post_id = post.id)::int,
    (select count(*) from public.feed_comments c where c.post_id = post.id and not c.is_deleted)::int,
    exists (select from public.feed_likes l where l.post_id = post.id and l.user_id = auth.uid()), waiting.reports
  from public.feed_posts post
  left join public.chat_users author on author.id = post.author_id
  left join public.events e on e.bubble_id = post.event_id
  left join lateral (
    select jsonb_agg(jsonb_build_object('reason', r.reason, 'details', r.details) order by r.created_at) as reports
    from public.feed_reports r where p_list = 'review' and r.post_id = post.id and r.status = 'pending'
  ) waiting on true
  where case p_list
      when 'feed' then post.status = 'approved'
      when 'mine' then post.author_id = auth.uid() and post.status in ('pending', 'rejected')
      else caller.moderates() and (post.status = 'pending' or post.status = 'approved' and waiting.reports is not null)
    end
    and (p_id is null or case when p_list = 'review' then (post.created_at, post.id) > (p_created_at, p_id)
      else (post.created_at, post.id) < (p_created_at, p_id) end)
  order by case when p_list = 'review' then post.created_at end, case when p_list = 'review' then post.id end,
    post.created_at desc, post.id desc
  limit least(p_limit, 100);
end $$;

-- How many posts wait for a moderator. Zero for people who don't moderate.
create function public.feed_review_count() returns integer language sql stable security definer set search_path = '' as $$
  select count(*)::int from public.feed_posts post
  where caller.moderates() and (status = 'pending' or status = 'approved'
    and exists (select from public.feed_reports r where r.post_id = post.id and r.status = 'pending'))
$$;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('feed-images', 'feed-images', false, 10485760, '{image/jpeg,image/png,image/webp,image/heic}');
create policy "staff add photos of their own" on storage.objects for insert to authenticated with check (
  bucket_id = 'feed-images' and (select caller.is_staff()) and (storage.foldername(name))[1] = (select auth.uid()::text)
);
create policy "whoever sees the post sees its photo" on storage.objects for select to authenticated using (
  bucket_id = 'feed-images' and exists (
    select from public.feed_posts where image_path = objects.name
  )
);
create index on public.feed_posts (image_path);

alter publication supabase_realtime add table public.feed_posts, public.feed_reports, public.feed_withdrawals;
