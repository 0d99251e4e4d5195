import { mayArchive } from '@/api/chat/threadLists';
import { MAX_PINNED } from '@/api/chat/threadSettings';
import type { ChatThread } from '@/api/chat/types';
import { useChat } from '@/contexts/chat/ChatProvider';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { changed } from '@/services/data/reads';
import { showAlert } from '@/services/alert';
import { feel } from '@/services/device/feel';

import { useOpenThread } from '../useOpenThread';

export type ThreadActions = ReturnType<typeof useThreadActions>;

/** What users can do with a listed conversation. Changes show at once, and the user is told if one fails. */
export function useThreadActions() {
  const { userLevel: level } = useChatTab();
  const id = useAuth().user?.chatUserId ?? null;
  const chat = useChat();
  const { refreshThreads, pinThreadOptimistic, unpinThreadOptimistic } = chat;
  const { starThreadOptimistic, unstarThreadOptimistic } = chat;
  const { archiveThreadOptimistic, unarchiveThreadOptimistic } = chat;
  const pins = chat.threads.filter(
    ({ type, isPinned, isArchived }) => type === 'dms' && isPinned && !isArchived,
  );
  const isFull = pins.length >= MAX_PINNED;

  const open = useOpenThread();

  function pin({ id: threadId }: ChatThread) {
    if (isFull) showAlert('Limit Reached', `You can pin up to ${MAX_PINNED} chats per tab.`);
    else void attempt('pin chat', () => pinThreadOptimistic(threadId));
  }

  const unpin = ({ id: threadId }: ChatThread) =>
    void attempt('unpin chat', () => unpinThreadOptimistic(threadId));

  const star = ({ id: threadId }: ChatThread) =>
    void attempt('star', () => starThreadOptimistic(threadId).then(() => feel('success')));

  const unstar = ({ id: threadId }: ChatThread) =>
    void attempt('unstar', () => unstarThreadOptimistic(threadId));

  const archive = ({ id: threadId, type }: ChatThread) =>
    void attempt('archive', async () => {
      await archiveThreadOptimistic(threadId, type);
      feel('success');
      changed('threads');
    });

  const unarchive = ({ id: threadId, type }: ChatThread) =>
    void attempt('unarchive', async () => {
      await unarchiveThreadOptimistic(threadId, type);
      feel('success');
      changed('threads');
      await refreshThreads();
    });

  const canArchive = (thread: ChatThread) => mayArchive(thread, { id, level });

  function showOptions(thread: ChatThread) {
    const { name, type, isPinned, isStarred } = thread;
    const mark =
      type === 'dms'
        ? { text: isPinned ? 'Unpin' : 'Pin', onPress: () => (isPinned ? unpin : pin)(thread) }
        : { text: isStarred ? 'Unstar' : 'Star', onPress: () => (isStarred ? unstar : star)(thread) };
    showAlert(name, undefined, [
      mark,
      ...(canArchive(thread)
        ? [{ text: 'Archive', style: 'destructive' as const, onPress: () => archive(thread) }]
        : []),
      { text: 'Cancel', style: 'cancel' },
    ]);
  }

  return { open, unpin, archive, unarchive, canArchive, showOptions };
}

async function attempt(what: string, run: () => Promise<void>): Promise<void> {
  await run().catch(() => showAlert('Error', `Failed to ${what}. Please try again.`));
}
