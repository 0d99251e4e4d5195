import type { AccountId } from '@/lib/ids';
import { isNamed } from '@/lib/text/containsText';

import type { ChatThread } from './types';

/** What the lists of conversations show to whom, and in which order. */

const HOUR_MS = 3_600_000;
const CARE_TEAM_SHOWN_MS = 72 * HOUR_MS;
const SEES_ALL_CARE_TEAMS_FROM = 3;
export const ARCHIVES_FOR_ALL_FROM = 6;
const OVER = ['Complete', 'Invoicing', 'Closed'];

/** The kinds of groups, in their order. */
export const GROUP_KINDS = ['event', 'project', 'private', 'chart'] as const;
export type GroupKind = (typeof GROUP_KINDS)[number];

/** Without what was put away, and what lies behind the user. */
export function shownThreads(threads: ChatThread[], userLevel: number, now = Date.now()): ChatThread[] {
  return threads.filter(({ isArchived, projectId, projectStatus, chartId, lastMessageTimestamp }) => {
    if (isArchived || (projectId && OVER.includes(projectStatus ?? ''))) return false;
    return (
      !chartId || userLevel >= SEES_ALL_CARE_TEAMS_FROM || now - lastMessageTimestamp <= CARE_TEAM_SHOWN_MS
    );
  });
}

/** A care team may be private too: then it is of two kinds. */
export function isOfKind({ chartId, channelType, eventId }: ChatThread, kind: GroupKind): boolean {
  if (kind === 'chart') return Boolean(chartId);
  if (kind === 'private') return channelType === 'private';
  return !chartId && channelType !== 'private' && Boolean(eventId) === (kind === 'event');
}

/** Where a thread counts once, a patient's is a care team first of all. */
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

/** Direct messages and groups: what one has marked, then what one hasn't read. */
export const sortThreads = (threads: ChatThread[]) =>
  sorted(
    threads,
    first(({ isStarred }) => isStarred),
    first(isUnread),
    newest,
  );

/** The few channels that stand for all. */
export const sortChannelThreads = (threads: ChatThread[]) => sorted(threads, first(isUnread), newest, byName);

/** All channels: those without news keep their places. */
export const sortAllChannels = (threads: ChatThread[]) =>
  sorted(threads, first(isUnread), (one, other) => (isUnread(one) ? newest(one, other) : byName(one, other)));

export const unreadMessages = (threads: ChatThread[]) =>
  threads.reduce((total, { unreadCount }) => total + unreadCount, 0);

export const unreadThreads = (threads: ChatThread[]) => threads.filter(isUnread);

/** Messages in conversations that no list shows, so that nobody could read them away. */
export const hiddenMessages = (threads: ChatThread[], userLevel: number) =>
  unreadMessages(threads) - unreadMessages(shownThreads(threads, userLevel));

/** A direct message is put away for oneself, anything else for everybody. */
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
