/*
 * Describes what the chat screens load as `Read` objects: a `name` built from the ids that the
 * result depends on, a `load` that fetches it and, for some, the table changes to follow. Creating
 * such an object sends no request; that waits until `load` is called.
 */
import { isAuthUuid, type AccountId } from '@/lib/ids';
import { CROWD_PAUSE_MS, type Read } from '@/services/data/reads';

import { getChannelDetails } from './channels';
import { fetchChartInfoForThreads } from './chartThreads';
import type { EventFacts } from '../events/facts';
import { fetchEvents } from '../events/search';

import { fetchEventChats } from './eventChats';
import { getPinnedMessages } from './pinnedMessages';
import { fetchArchivedThreads, getThreadMemberCount, getThreadMeta } from './threads';
import { getThreadNotificationPref } from './threadSettings';
import type {
  ChannelDetails,
  ChartThreadInfo,
  ChatThread,
  EventChatSummary,
  PinnedMessage,
  ThreadMeta,
  ThreadNotificationSettings,
} from './types';

/**
 * `userLevel` is in the name because the result is loaded with it, so two levels give two names.
 */
export const archivedThreads = (userId: AccountId, userLevel: number): Read<ChatThread[]> => ({
  name: ['threads', userId, 'archived', userLevel],
  load: () => fetchArchivedThreads(userId, userLevel),
});

export const channelDetails = (threadId: string): Read<ChannelDetails | null> => ({
  name: ['threads', threadId, 'details'],
  load: () => getChannelDetails(threadId),
  // Whoever has the thread open must see who joins or leaves it, and that they have been removed themselves.
  follows: [
    { table: 'thread_members', event: 'INSERT', filter: `thread_id=eq.${threadId}` },
    { table: 'thread_members', event: 'DELETE' },
  ],
  // Supabase can't filter deletions by column, so members leaving other threads are reported too.
  // This is true for those and false for the thread at hand. A change without a new `row` is
  // judged by its `old` one.
  take: ({ row, old }) => (row ?? old).thread_id !== threadId,
  pauseMs: CROWD_PAUSE_MS,
  isToldInPart: true,
});

export const eventChats = (eventId: string): Read<EventChatSummary[]> => ({
  name: ['threads', eventId, 'event chats'],
  load: () => fetchEventChats(eventId),
});

export const pinnedMessages = (threadId: string): Read<PinnedMessage[]> => ({
  name: ['threads', threadId, 'pinned'],
  load: () => getPinnedMessages(threadId),
});

/** For a thread whose details the server doesn't tell. */
export const threadSize = (threadId: string): Read<Partial<ThreadMeta> & { memberCount: number }> => ({
  name: ['threads', threadId, 'size'],
  async load() {
    // The two requests run side by side, and the read fails if either of them does.
    const [memberCount, meta] = await Promise.all([getThreadMemberCount(threadId), getThreadMeta(threadId)]);
    // `memberCount` comes last so that nothing in `meta` can replace it. A null `meta` spreads to
    // nothing, which leaves the count alone.
    return { ...meta, memberCount };
  },
});

/**
 * The settings are loaded for one user in one thread, so both ids are in the name.
 */
export const threadAlerts = (userId: AccountId, threadId: string): Read<ThreadNotificationSettings> => ({
  name: ['threads', threadId, 'alerts', userId],
  load: () => getThreadNotificationPref(userId, threadId),
});

/** Null when the user may not see the chart. */
export const chartOfThread = (chartId: string): Read<ChartThreadInfo | null> => ({
  name: ['charts', chartId, 'for its thread'],
  // The loader takes a list and gives a map, so one chart is asked for and picked out, and a
  // missing one becomes null. Changes are followed only for an id that passes `isAuthUuid`.
  load: async () => (await fetchChartInfoForThreads([chartId])).get(chartId) ?? null,
  follows: isAuthUuid(chartId) ? [{ table: 'charts', event: 'UPDATE', filter: `id=eq.${chartId}` }] : [],
});

/** The events for which a group can be made. */
export const eventChoices = (): Read<EventFacts[]> => ({
  name: ['events', 'for groups'],
  // Asks for at most 500 events, so the choice is limited to those.
  load: () => fetchEvents({ limit: 500 }),
});
