-- The conversations of a channel that aren't archived, one for each phone outside. A channel has few conversations and many
-- texts, so this goes from phone to phone by the index instead of reading all texts.

create function texting.conversations(tag text)
returns table (phone text, last_at timestamptz, resolved_at timestamptz, snoozed_until timestamptz)
language sql stable set search_path = '' as $$
  with recursive found as (
    (select l.phone from public.communication_logs l
     where l.channel_tag = tag and l.channel = 'sms' and l.direction <> 'system' order by l.phone limit 1)
    union all
    select (select l.phone from public.communication_logs l
      where l.channel_tag = tag and l.channel = 'sms' and l.direction <> 'system' and l.phone > found.phone
      order by l.phone limit 1)
    from found where found.phone is not null
  )
  select found.phone, newest.arrived_at, resolved.resolved_at, snoozed.snoozed_until
  from found
  cross join lateral (
    select l.arrived_at from public.communication_logs l
    where l.channel_tag = tag and l.phone = found.phone and l.channel = 'sms' and l.direction <> 'system'
    order by l.arrived_at desc limit 1
  ) newest
  left join public.sms_conversation_resolved resolved
    on resolved.channel_tag = tag and resolved.phone_number = found.phone
  left join public.sms_conversation_snoozed snoozed
    on snoozed.channel_tag = tag and snoozed.phone_number = found.phone and snoozed.snoozed_until > now()
  where not exists (
    select from public.sms_conversation_archived where channel_tag = tag and phone_number = found.phone
  )
$$;

-- The text that lists show for a conversation: the newest that has words, or else the newest picture.
create function texting.shown_text(tag text, outside text) returns setof public.communication_logs
language sql stable rows 1 set search_path = '' as $$
  (select * from public.communication_logs
   where channel_tag = tag and phone = outside and channel = 'sms' and direction <> 'system' and not is_routine
     and body <> ''
   order by arrived_at desc limit 1)
  union all
  (select * from public.communication_logs
   where channel_tag = tag and phone = outside and channel = 'sms' and direction <> 'system' and not is_routine
   order by arrived_at desc limit 1)
  limit 1
$$;

-- The texts since the team's last answer. The router's replies are no answers, nor are texts that never arrived.
create function texting.unanswered(tag text, outside text) returns table (id uuid, arrived_at timestamptz)
language sql stable set search_path = '' as $$
  select l.id, l.arrived_at from public.communication_logs l
  where l.channel_tag = tag and l.phone = outside and l.channel = 'sms' and l.direction = 'inbound' and not l.is_routine
    and l.arrived_at > coalesce((
      select answer.arrived_at from public.communication_logs answer
      where answer.channel_tag = tag and answer.phone = outside and answer.channel = 'sms'
        and answer.direction = 'outbound' and not answer.is_routine
        and (answer.status in ('failed', 'undelivered')) is not true
      order by answer.arrived_at desc limit 1
    ), '-infinity')
$$;

-- A page of a channel's conversations, newest first, with whose numbers they are. The filter is 'unresolved' or 'snoozed'.
create function public.get_sms_conversations(
  p_channel_tag text, p_filter text default null, p_search text default null, p_before timestamptz default null,
  p_limit integer default 100
) returns table (phone_number text, last_message text, last_message_at timestamptz, direction text,
  message_count integer, has_unreplied boolean, unread_count integer, last_message_has_media boolean,
  resolved_at timestamptz, snoozed_until timestamptz, contact jsonb)
language sql stable security definer set search_path = '' as $$
  select page.phone, coalesce(shown.body, ''), page.last_at, coalesce(shown.direction, 'inbound'),
    (select count(*) from public.communication_logs l where l.channel_tag = p_channel_tag and l.phone = page.phone
      and l.channel = 'sms' and l.direction <> 'system')::int,
    waiting.last_at > coalesce(page.resolved_at, '-infinity') is true, waiting.unread,
    exists (select from public.communication_log_media where communication_log_id = shown.id),
    page.resolved_at, page.snoozed_until, page.contact
  from (
    select c.*, to_jsonb(known) || jsonb_build_object('chat_users', to_jsonb(person)) as contact
    from texting.conversations(p_channel_tag) c
    left join public.sms_contacts known on known.phone_e164 = c.phone
    left join lateral (select u.phone_e164 from public.chat_users u where u.id = known.chat_user_id) person on true
    where texting.works(p_channel_tag) and (p_before is null or c.last_at < p_before)
      and case p_filter
        when 'unresolved' then c.resolved_at is null and c.snoozed_until is null
        when 'snoozed' then c.resolved_at is null and c.snoozed_until is not null
        else true
      end
      and (coalesce(trim(p_search), '') = ''
        or strpos(lower(concat_ws(' ', c.phone, known.display_name)), lower(trim(p_search))) > 0
        or trim(p_search) ~ '^[\d\s().+-]+$'
          and strpos(c.phone, nullif(regexp_replace(p_search, '\D', '', 'g'), '')) > 0
        or exists (select from texting.shown_text(p_channel_tag, c.phone) s
          where strpos(lower(s.body), lower(trim(p_search))) > 0))
    order by c.last_at desc limit least(p_limit, 500)
  ) page
  left join lateral texting.shown_text(p_channel_tag, page.phone) shown on true
  cross join lateral (
    select max(u.arrived_at) as last_at, count(*) filter (where not exists (
      select from public.sms_message_reads where communication_log_id = u.id and user_id = auth.uid()
    ))::int as unread
    from texting.unanswered(p_channel_tag, page.phone) u
  ) waiting
  order by page.last_at desc
$$;

-- How many conversations of a channel are unresolved, and how many are snoozed. Without a tag, this counts all of the
-- caller's channels.
create function public.get_unresolved_sms_count(p_channel_tag text default null)
returns table (channel_tag text, unresolved_count integer, snoozed_count integer)
language sql stable security definer set search_path = '' as $$
  select tag, count(*) filter (where c.snoozed_until is null)::int,
    count(*) filter (where c.snoozed_until is not null)::int
  from texting.channels() tag, texting.conversations(tag) c
  where tag = coalesce(p_channel_tag, tag) and tag <> 'pending' and c.resolved_at is null
  group by tag
  union all
  -- In 'pending', each phone counts whose texts no team has claimed.
  select 'pending', count(distinct phone)::int, 0 from public.communication_logs
  where pending_routing and coalesce(p_channel_tag, 'pending') = 'pending' and texting.works('pending')
  having count(*) > 0
$$;

-- The caller's channels, with the number of unread texts. Each person has read marks of their own, so people can ask only
-- for themselves.
create function public.get_sms_channel_summary(p_user_id uuid default null)
returns table (channel_tag text, unread_count integer, last_message_at timestamptz, last_message_preview text)
language sql stable security definer set search_path = '' as $$
  select team.slug, (
      select count(*)::int from texting.conversations(team.slug) c, texting.unanswered(team.slug, c.phone) u
      where u.arrived_at > coalesce(seen.last_read_at, '-infinity') and not exists (
        select from public.sms_message_reads where communication_log_id = u.id and user_id = auth.uid())
    ), newest.arrived_at, newest.body
  from public.admin_groups team
  left join public.sms_channel_reads seen on seen.channel_tag = team.slug and seen.user_id = auth.uid()
  left join lateral (
    select l.arrived_at, l.body from public.communication_logs l
    where l.channel_tag = team.slug and l.channel = 'sms' and l.direction <> 'system' and not l.is_routine
    order by l.arrived_at desc limit 1
  ) newest on true
  where team.sms_active and team.slug in (select texting.channels()) and coalesce(p_user_id, auth.uid()) = auth.uid()
  order by team.name
$$;
