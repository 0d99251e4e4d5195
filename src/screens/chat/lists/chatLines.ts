import { sortAllChannels, sortThreads } from '@/api/chat/threadLists';
import type { ChatThread } from '@/api/chat/types';

export type Fold = 'starred' | 'global' | 'regional' | 'archived';

/** A line in a list of conversations. */
export type ChatLine =
  | { key: string; thread: ChatThread }
  | { key: string; archived: ChatThread }
  | { key: string; fold: Fold; count?: number }
  | { key: string; state: 'empty' | 'loading' | 'failed' | 'none archived' };

export interface Archive {
  /** Undefined until the archive has loaded. */
  threads: ChatThread[] | undefined;
  failed: boolean;
  /** Managers see the archive even if it is empty. */
  isAlwaysShown: boolean;
}

const toLines = (threads: ChatThread[], place = '') =>
  threads.map((thread) => ({ key: place + thread.id, thread }));

export function directMessageLines(threads: ChatThread[]): ChatLine[] {
  return toLines(sortThreads(threads));
}

/** The archive stays in reach when there are no groups, or none that match the search. */
export function groupLines(
  threads: ChatThread[],
  isEmpty: boolean,
  archive: Archive,
  folded: ReadonlySet<Fold>,
): ChatLine[] {
  const empty: ChatLine[] = isEmpty ? [{ key: 'empty', state: 'empty' }] : [];
  return [...empty, ...toLines(sortThreads(threads)), ...archiveLines('events', archive, folded)];
}

/** Starred channels stand in a part of their own, and also among the global or regional ones. */
export function channelLines(threads: ChatThread[], archive: Archive, folded: ReadonlySet<Fold>): ChatLine[] {
  if (threads.length === 0) return [];
  const isRegional = ({ channelType }: ChatThread) => channelType === 'regional';
  const parts: [Fold, ChatThread[]][] = [
    ['starred', threads.filter(({ isStarred }) => isStarred)],
    ['global', threads.filter((thread) => !isRegional(thread))],
    ['regional', threads.filter(isRegional)],
  ];
  const lines = parts.flatMap(([fold, members]): ChatLine[] => {
    if (members.length === 0 && fold !== 'global') return [];
    const rows = folded.has(fold) ? [] : toLines(sortAllChannels(members), `${fold} `);
    return [{ key: fold, fold }, ...rows];
  });
  return [...lines, ...archiveLines('channels', archive, folded)];
}

function archiveLines(
  section: 'events' | 'channels',
  { threads, failed, isAlwaysShown }: Archive,
  folded: ReadonlySet<Fold>,
): ChatLine[] {
  if (!isAlwaysShown && threads?.length === 0) return [];
  const archived = threads?.filter(({ type }) => type === section);
  const heading: ChatLine = { key: 'archived', fold: 'archived', count: archived?.length };
  if (folded.has('archived')) return [heading];
  if (!archived) return [heading, { key: 'archive', state: failed ? 'failed' : 'loading' }];
  if (archived.length === 0) return [heading, { key: 'archive', state: 'none archived' }];
  return [heading, ...archived.map((thread) => ({ key: `archived ${thread.id}`, archived: thread }))];
}
