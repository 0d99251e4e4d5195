import type { AccountId } from '@/lib/ids';
import { isNamed } from '@/lib/text/containsText';

import type { ChatThread } from './types';

/** What the lists of conversations show to whom, and in which order. */

const HOUR_MS = 3_600_000;
const CARE_TEAM_SHOWN_MS = 72 * HOUR_MS;
const SEES_ALL_CARE_TEAMS_FROM = 3;
export const ARCHIVES_FOR_ALL_FROM = 6;
const OVER = ['Complete', 'Invoicing', 'Closed'];

/** The kinds of groups, in the order in which the chat lists them. */
export const GROUP_KINDS = ['event', 'project', 'private', 'chart'] as const;
export type GroupKind = (typeof GROUP_KINDS)[number];

/**
 * Leaves out archived conversations, those of finished projects and, for users of a low level, care teams that have been
 * silent for days.
 */
export function shownThreads(threads: ChatThread[], userLevel: number, now = Date.now()): ChatThread[] {
  return threads.filter(({ isArchived, projectId, projectStatus, chartId, lastMessageTimestamp }) => {
    if (isArchived || (projectId && OVER.includes(projectStatus ?? ''))) return false;
    return (
      !chartId || userLevel >= SEES_ALL_CARE_TEAMS_FROM || now - lastMessageTimestamp <= CARE_TEAM_SHOWN_MS
    );
  });
}

/** Whether a conversation is of this kind. A private care team is of two kinds. */
export function isOfKind({ chartId, channelType, eventId }: ChatThread, kind: GroupKind): boolean {
  if (kind === 'chart') return Boolean(chartId);
  if (kind === 'private') return channelType === 'private';
  return !chartId && channelType !== 'private' && Boolean(eventId) === (kind === 'event');
}

/** The kind under which a thread is counted, if it may count only once. A thread about a patient is then a care team. */
export function kindOf(thread: ChatThread): GroupKind {
  return (['chart', 'private', 'event'] as const).find((kind) => isOfKind(thread, kind)) ?? 'project';
}

export function matchesThreadSearch(
  { name, lastMessage, lastSenderName }: Pick<ChatThread, 'name' | 'lastMessage' | 'lastSenderName'>,
  query: string,
): boolean {
  return isNamed([name, lastMessage, lastSenderName], query);
}

type Order = (one: ChatThread, other: ChatThread) => number;

const isUnread = ({ unreadCount }: ChatThread) => unreadCount > 0;
const first =
  (test: (thread: ChatThread) => boolean): Order =>
  (one, other) =>
    Number(test(other)) - Number(test(one));
const newest: Order = (one, other) => other.lastMessageTimestamp - one.lastMessageTimestamp;
const byName: Order = (one, other) => one.name.localeCompare(other.name);

function sorted(threads: ChatThread[], ...orders: Order[]): ChatThread[] {
  return [...threads].sort((one, other) => orders.reduce((found, order) => found || order(one, other), 0));
}

export const latestFirst = (threads: ChatThread[]) => sorted(threads, newest);

/** Sorts direct messages and groups: first those that the user has starred, then unread ones. */
export const sortThreads = (threads: ChatThread[]) =>
  sorted(
    threads,
    first(({ isStarred }) => isStarred),
    first(isUnread),
    newest,
  );

/** Sorts the channels for the chat's first page, which shows only the first few. */
export const sortChannelThreads = (threads: ChatThread[]) => sorted(threads, first(isUnread), newest, byName);

/** Sorts the list of all channels: unread ones by their latest message, the others by name. */
export const sortAllChannels = (threads: ChatThread[]) =>
  sorted(threads, first(isUnread), (one, other) => (isUnread(one) ? newest(one, other) : byName(one, other)));

export const unreadMessages = (threads: ChatThread[]) =>
  threads.reduce((total, { unreadCount }) => total + unreadCount, 0);

export const unreadThreads = (threads: ChatThread[]) => threads.filter(isUnread);

/** How many unread messages are in conversations that no list shows. */
export const hiddenMessages = (threads: ChatThread[], userLevel: number) =>
  unreadMessages(threads) - unreadMessages(shownThreads(threads, userLevel));

/**
 * Whether the user may archive a conversation. A direct message is archived for the user alone, anything else for everybody.
 */
export function mayArchive(
  { type, chartId, eventId, eventEndDate, channelType, createdBy }: ChatThread,
  user: { id: AccountId | null; level: number },
  now = Date.now(),
): boolean {
  if (chartId) return false;
  if (type === 'dms') return true;
  const runsIt = user.level >= ARCHIVES_FOR_ALL_FROM || (user.id !== null && createdBy === user.id);
  if (eventId) return runsIt && eventEndDate !== undefined && Date.parse(eventEndDate) < now;
  return runsIt && (type === 'channels' || Boolean(channelType));
}
