import type { AccountId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { getDataClient } from '@/services/supabaseData';

import { ARCHIVES_FOR_ALL_FROM } from './threadLists';
import { mapThread, selectThreads } from './threadRows';
import type { ChatThread, ThreadMeta } from './types';

/** The user's threads, without those that are archived for everybody. */
export async function listThreads(userId: AccountId): Promise<ChatThread[]> {
  const [threads, unread] = await Promise.all([
    selectThreads(userId).eq('is_archived', false).throwOnError(),
    getDataClient().rpc('get_unread_counts').throwOnError(),
  ]);
  const counts = new Map(unread.data.map((row) => [row.thread_id, row.unread]));
  return threads.data.map((row) => mapThread(row, counts.get(row.id) ?? 0));
}

export async function getUnreadTotal(): Promise<number> {
  const { data } = await getDataClient().rpc('get_unread_counts').throwOnError();
  return data.reduce((total, { unread }) => total + (unread ?? 0), 0);
}

/** The threads that are archived for everybody. Managers see all of them, others only those that they have created. */
export async function fetchArchivedThreads(userId: AccountId, userLevel: number): Promise<ChatThread[]> {
  let query = selectThreads(userId).eq('is_archived', true);
  if (userLevel < ARCHIVES_FOR_ALL_FROM) query = query.eq('created_by', userId);
  const { data } = await query.throwOnError();
  return data.map((row) => ({ ...mapThread(row, 0), name: row.name || 'Unnamed', isArchived: true }));
}

/** Makes the user a member of every channel that is open to them. False when it must be tried again. */
export async function autoJoinVisibleChannels(userId: AccountId): Promise<boolean> {
  if (!userId) return false;
  const { error } = await getDataClient().rpc('auto_join_visible_channels', { p_user_id: userId });
  if (error) console.warn('[Chat] auto_join_visible_channels failed:', messageOf(error));
  return !error;
}

/**
 * Marks a thread as read up to the newest message that was shown, whose time comes from the server. Without a time,
 * everything counts as read. A failure is ignored, as the next look at the thread marks it again.
 */
export async function markThreadRead(userId: AccountId, threadId: string, upTo = 'infinity'): Promise<void> {
  await getDataClient()
    .from('thread_members')
    .update({ last_read_at: upTo })
    .match({ thread_id: threadId, user_id: userId });
}

/** Tells the writers who has read their messages. A failure is ignored. */
export async function markMessagesRead(userId: AccountId, messageIds: string[]): Promise<void> {
  if (messageIds.length === 0) return;
  const rows = messageIds.map((id) => ({ message_id: id, user_id: userId }));
  await getDataClient()
    .from('message_reads')
    .upsert(rows, { onConflict: 'message_id,user_id', ignoreDuplicates: true });
}

export async function getThreadMeta(threadId: string): Promise<ThreadMeta | null> {
  const { data } = await getDataClient()
    .from('threads')
    .select('description, created_at')
    .eq('id', threadId)
    .maybeSingle()
    .throwOnError();
  return data && { description: data.description || null, createdAt: data.created_at };
}

export async function getThreadMemberCount(threadId: string): Promise<number> {
  const { count } = await getDataClient()
    .from('thread_members')
    .select('*', { count: 'exact', head: true })
    .eq('thread_id', threadId)
    .throwOnError();
  return count ?? 0;
}
