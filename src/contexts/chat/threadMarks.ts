import type { ChatThread } from '@/api/chat/types';

/** The marks that a person sets on a conversation in the lists. */
export type ThreadMarks = Partial<Pick<ChatThread, 'isPinned' | 'pinOrder' | 'isArchived' | 'isStarred'>>;

const isPinnedDm = ({ type, isPinned }: ChatThread) => type === 'dms' && isPinned;

/** A new pin goes to the end. */
export function pinned(threads: ChatThread[]): ThreadMarks {
  const orders = threads.filter(isPinnedDm).map(({ pinOrder = -1 }) => pinOrder);
  return { isPinned: true, pinOrder: 1 + Math.max(-1, ...orders) };
}

/** Removes a pin. Those behind it move up. */
export function withoutPin(threads: ChatThread[], threadId: string): ChatThread[] {
  const others = threads
    .filter((thread) => isPinnedDm(thread) && thread.id !== threadId)
    .sort((one, other) => (one.pinOrder ?? 0) - (other.pinOrder ?? 0));
  return threads.map((thread) => {
    if (thread.id === threadId) return { ...thread, isPinned: false, pinOrder: undefined };
    const place = others.indexOf(thread);
    return place < 0 || place === thread.pinOrder ? thread : { ...thread, pinOrder: place };
  });
}

/** Remembers marks that a list which is being loaded may not know of, and puts them on it again. */
export function keepMarks() {
  let clock = 0;
  let kept: { threadId: string; set: ThreadMarks; savedAt: number }[] = [];

  return {
    now: () => ++clock,
    set(threadId: string, set: ThreadMarks) {
      const mark = { threadId, set, savedAt: Infinity };
      kept.push(mark);
      return {
        keep: () => void (mark.savedAt = ++clock),
        drop: () => void (kept = kept.filter((other) => other !== mark)),
      };
    },
    putOn(threads: ChatThread[], askedAt: number): ChatThread[] {
      kept = kept.filter(({ savedAt }) => savedAt > askedAt);
      return threads.map((thread) =>
        kept.reduce(
          (marked, { threadId, set }) => (threadId === thread.id ? { ...marked, ...set } : marked),
          thread,
        ),
      );
    },
    forget: () => void (kept = []),
  };
}
