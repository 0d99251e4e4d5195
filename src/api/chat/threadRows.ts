/*
 * Loads chat threads together with their related rows and flattens each row into the `ChatThread`
 * that lists show. `selectThreads` returns a query that still takes filters, so `listThreads` and
 * `fetchArchivedThreads` each add their own before sending it. The row type is derived from that
 * query, which ties `mapThread` to the selected columns at compile time. The query carries no
 * unread count, so the caller passes it to `mapThread`.
 */
import type { QueryData } from '@supabase/supabase-js';

import type { AccountId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

import { DELETED_TEXT, isDeletedMessage } from './messageRows';
import { formatRelativeTime } from './relativeTime';
import type { ChatThread, ThreadSection } from './types';

/** A thread as lists need it. Of its members, only the user, one other person and the number are included. */
const THREAD = `
  id, name, type, event_id, chart_id, channel_type, visibility_type, icon, created_by, updated_at, project_id,
  event:events!threads_event_id_fkey (end_date),
  project:projects!threads_project_id_fkey (project_name, venue_name, hub_status, state_abbr, project_number),
  messages!messages_thread_id_fkey (id, text, is_deleted, created_at,
    sender:chat_users!messages_sender_id_fkey (display_name, avatar_url)),
  members:thread_members!thread_members_thread_id_fkey (count),
  own:thread_members!thread_members_thread_id_fkey (starred, pinned, pin_order, archived),
  others:thread_members!thread_members_thread_id_fkey (
    person:chat_users!thread_members_user_id_fkey (display_name, avatar_url, last_seen_at, disabled))
` as const;

/** Selects threads, the last changed ones first. */
export function selectThreads(userId: AccountId) {
  // Filters and limits on `messages`, `own` and `others` cut down the embedded rows, not the
  // threads. A thread without a member row for this user still comes back, with `own` empty.
  // Messages are sorted before the cut to one, so the one left is the newest.
  return getDataClient()
    .from('threads')
    .select(THREAD)
    .order('updated_at', { ascending: false })
    .order('created_at', { referencedTable: 'messages', ascending: false })
    .limit(1, { referencedTable: 'messages' })
    .eq('own.user_id', userId)
    .neq('others.user_id', userId)
    .limit(1, { referencedTable: 'others' });
}

type ThreadRow = QueryData<ReturnType<typeof selectThreads>>[number];

const GROUP_TYPES = ['event', 'chart', 'chart_guardian', 'project'];
const GROUP_VISIBILITIES = ['venue', 'emergency', 'private'];

/**
 * Visibility matters for the type "channel" alone: with "venue" it gives "events", with "regional"
 * or null "channels". A type that is not known here also ends up in "channels".
 */
export function sectionOf(type: string, visibility: string | null = null): ThreadSection {
  if (type === 'dm') return 'dms';
  if (GROUP_TYPES.includes(type)) return 'events';
  return type === 'channel' && GROUP_VISIBILITIES.includes(visibility ?? '') ? 'events' : 'channels';
}

export function mapThread(row: ThreadRow, unreadCount: number): ChatThread {
  const { event, project } = row;
  // Undefined in a thread without messages. The text is then empty and `updated_at` supplies the
  // time, so that sorting still has a number.
  const last = row.messages[0];
  const own = row.own[0];
  const isDirect = row.type === 'dm';
  // Null in groups, so that the one member who was loaded doesn't lend a group their name or
  // picture.
  const other = isDirect ? row.others[0]?.person : null;
  // Decides the section and also fills `channelType`, by which the filters in threadLists.ts
  // recognise private groups.
  const visibility = row.visibility_type ?? row.channel_type;
  const lastMessageAt = last?.created_at ?? row.updated_at;
  return {
    id: row.id,
    name: other ? other.display_name || 'Unknown' : row.name || 'Conversation',
    lastMessage: last && isDeletedMessage(last) ? DELETED_TEXT : (last?.text ?? ''),
    lastMessageAt,
    timestamp: formatRelativeTime(lastMessageAt),
    lastMessageTimestamp: Date.parse(lastMessageAt),
    unreadCount,
    isGroup: !isDirect,
    avatarUrl: other?.avatar_url ?? undefined,
    lastSenderName: last?.sender?.display_name ?? undefined,
    lastSenderAvatarUrl: last?.sender?.avatar_url ?? undefined,
    type: sectionOf(row.type, visibility),
    eventId: row.event_id ?? undefined,
    chartId: row.chart_id ?? undefined,
    isWithGuardian: row.type === 'chart_guardian' || undefined,
    channelType: visibility ?? undefined,
    icon: row.icon ?? undefined,
    isStarred: own?.starred ?? false,
    isPinned: own?.pinned ?? false,
    pinOrder: own?.pin_order ?? undefined,
    isArchived: own?.archived ?? false,
    memberCount: row.members[0]?.count ?? 0,
    lastSeenAt: other?.last_seen_at ?? undefined,
    hasLeft: other?.disabled || undefined,
    createdBy: row.created_by ?? undefined,
    eventEndDate: event?.end_date ?? undefined,
    projectId: row.project_id ?? undefined,
    projectName: project?.project_name ?? undefined,
    projectVenue: project?.venue_name ?? undefined,
    projectStatus: project?.hub_status ?? undefined,
    projectStateAbbr: project?.state_abbr ?? undefined,
    projectNumber: project?.project_number ?? undefined,
  };
}
