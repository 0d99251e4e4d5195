import { useState } from 'react';

import { useChat } from '@/contexts/chat/ChatProvider';
import { createQueue } from '@/lib/state/createQueue';
import { formatErrorForUser, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { queries } from '@/services/data/reads';

export interface ChannelChange {
  isSaving: boolean;
  /** Does the work and returns whether it succeeded. If it failed, the user is told why, or the fallback. */
  apply(work: () => Promise<unknown>, fallback: string, title?: string): Promise<boolean>;
  /** Loads the channel again wherever it shows. Done when this screen is up to date. */
  announce(): Promise<void>;
}

/** Saves one change of the channel after the other: on a slow connection, users make the next before the last is saved. */
export function useChannelChange(): ChannelChange {
  const { refreshThreads } = useChat();
  const [unsaved, setUnsaved] = useState(0);
  const [inTurn] = useState(createQueue);

  async function announce() {
    void refreshThreads();
    await queries.invalidateQueries({ queryKey: ['threads'] });
  }

  function apply(work: () => Promise<unknown>, fallback: string, title = 'Error'): Promise<boolean> {
    setUnsaved((count) => count + 1);
    return inTurn(() => run(work, fallback, title));
  }

  async function run(work: () => Promise<unknown>, fallback: string, title: string): Promise<boolean> {
    try {
      await work();
      await announce();
      return true;
    } catch (error) {
      console.warn('[ChannelSettings] Not changed:', messageOf(error));
      showAlert(title, formatErrorForUser(error, fallback));
      // Somebody else may have changed or deleted the channel meanwhile.
      void announce();
      return false;
    } finally {
      setUnsaved((count) => count - 1);
    }
  }
  return { isSaving: unsaved > 0, apply, announce };
}
