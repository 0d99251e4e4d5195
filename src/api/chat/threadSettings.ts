/*
 * Reads and writes what a user has set for themself in a thread: star, pin, archive and
 * notifications. Changes go through `updateOwnMember` to the user's own row in `thread_members`,
 * except archiving for everybody, which calls a database function. Pinning and unpinning also read
 * the list of pinned threads, since the new order numbers depend on it.
 */
import type { Database } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { sendAgainIfLost, sendInTurn } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

import type { NotificationPref, ThreadNotificationSettings, ThreadSection } from './types';

type MemberUpdate = Database['public']['Tables']['thread_members']['Update'];

/**
 * The error text in `pinThread` repeats this number, so change both together.
 */
export const MAX_PINNED = 8;
const MUTED_MS = 8 * 60 * 60_000;

/** Changes what a member has chosen for themself in a thread. */
async function updateOwnMember(userId: AccountId, threadId: string, changes: MemberUpdate): Promise<void> {
  // An update that matches no row is not an error, so for somebody who isn't a member this changes
  // nothing and still succeeds.
  await sendInTurn(`thread ${threadId}`, () =>
    getDataClient()
      .from('thread_members')
      .update(changes)
      .match({ thread_id: threadId, user_id: userId })
      .throwOnError(),
  );
}

export async function starThread(userId: AccountId, threadId: string): Promise<void> {
  await updateOwnMember(userId, threadId, { starred: true });
}

export async function unstarThread(userId: AccountId, threadId: string): Promise<void> {
  await updateOwnMember(userId, threadId, { starred: false });
}

/** Puts the thread after the pinned direct messages, of which there are eight at most. */
export async function pinThread(userId: AccountId, threadId: string): Promise<void> {
  // A thread that is already pinned doesn't count against the limit. Pinning it again moves it to
  // the end.
  const pinned = (await readPinned(userId)).filter((row) => row.thread_id !== threadId);
  if (pinned.length >= MAX_PINNED) throw new Error('Maximum 8 pinned DMs reached');
  // With orders 0, 1 and 2 the new thread gets 3. With nothing pinned the maximum is -1, so it
  // gets 0.
  const last = Math.max(-1, ...pinned.map((row) => row.pin_order ?? -1));
  await updateOwnMember(userId, threadId, { pinned: true, pin_order: last + 1 });
}

/** The other pinned threads close the gap. */
export async function unpinThread(userId: AccountId, threadId: string): Promise<void> {
  // Must be finished before the list is read again, or this thread would still take up a place in
  // it.
  await updateOwnMember(userId, threadId, { pinned: false, pin_order: null });
  // If the second of four goes, the orders 0, 2, 3 become 0, 1, 2, and the first row needs no
  // update. A failed read is ignored because the unpinning is already stored. The gap that stays
  // does no harm to `pinThread`, which counts on from the highest order.
  const moved = (await readPinned(userId).catch(() => [])).flatMap(({ thread_id, pin_order }, place) =>
    pin_order === place ? [] : [updateOwnMember(userId, thread_id, { pin_order: place })],
  );
  await Promise.all(moved);
}

/**
 * `!inner` makes the filter on the thread's type drop member rows, and the empty brackets fetch no
 * columns of the thread. `unpinThread` relies on the sorting, as it takes a row's place for its
 * order.
 */
async function readPinned(userId: AccountId) {
  const { data } = await getDataClient()
    .from('thread_members')
    .select('thread_id, pin_order, threads!thread_members_thread_id_fkey!inner ()')
    .match({ user_id: userId, pinned: true, 'threads.type': 'dm' })
    .order('pin_order')
    .throwOnError();
  return data;
}

/** A direct message is archived for the user alone, anything else for everybody. */
export async function archiveThread(
  userId: AccountId,
  threadId: string,
  kind: ThreadSection = 'dms',
): Promise<void> {
  if (kind === 'dms') return updateOwnMember(userId, threadId, { archived: true });
  const thread = { p_thread_id: threadId, p_user_id: userId };
  await sendAgainIfLost(() => getDataClient().rpc('archive_thread_global', thread).throwOnError());
}

export async function unarchiveThread(
  userId: AccountId,
  threadId: string,
  kind: ThreadSection = 'dms',
): Promise<void> {
  if (kind === 'dms') return updateOwnMember(userId, threadId, { archived: false });
  const thread = { p_thread_id: threadId, p_user_id: userId };
  await sendAgainIfLost(() => getDataClient().rpc('unarchive_thread_global', thread).throwOnError());
}

/** A mute that has run out reads as the default. */
export async function getThreadNotificationPref(
  userId: AccountId,
  threadId: string,
): Promise<ThreadNotificationSettings> {
  const { data } = await getDataClient()
    .from('thread_members')
    .select('notification_pref, muted_until, starred')
    .match({ thread_id: threadId, user_id: userId })
    .maybeSingle()
    .throwOnError();
  const pref = (data?.notification_pref ?? 'default') as NotificationPref;
  const mutedUntil = data?.muted_until ?? null;
  // A mute ends at the very millisecond of `muted_until`. Without a time it doesn't run out. The
  // stored row stays as it is, and only the answer changes.
  const isOver = pref === 'muted_8h' && mutedUntil !== null && Date.parse(mutedUntil) <= Date.now();
  return {
    pref: isOver ? 'default' : pref,
    mutedUntil: isOver ? null : mutedUntil,
    starred: data?.starred ?? false,
  };
}

export async function setThreadNotificationPref(
  userId: AccountId,
  threadId: string,
  pref: NotificationPref = 'default',
): Promise<void> {
  // All three columns are written together, so choosing another preference also ends a running
  // mute.
  const muted = pref === 'muted_8h';
  const muted_until = muted ? new Date(Date.now() + MUTED_MS).toISOString() : null;
  await updateOwnMember(userId, threadId, { notification_pref: pref, muted, muted_until });
}

/**
 * Mutes without an end and leaves `notification_pref` as it was.
 */
export async function muteThread(userId: AccountId, threadId: string): Promise<void> {
  await updateOwnMember(userId, threadId, { muted: true, muted_until: null });
}

export async function unmuteThread(userId: AccountId, threadId: string): Promise<void> {
  await updateOwnMember(userId, threadId, { muted: false, muted_until: null });
}

export async function getThreadMutedStatus(userId: AccountId, threadId: string): Promise<boolean> {
  const { data } = await getDataClient()
    .from('thread_members')
    .select('muted')
    .match({ thread_id: threadId, user_id: userId })
    .maybeSingle()
    .throwOnError();
  return data?.muted ?? false;
}
