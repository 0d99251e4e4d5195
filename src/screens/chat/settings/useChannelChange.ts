import { useRef, useState } from 'react';

import { useChat } from '../../../contexts/chat/ChatProvider';
import { formatErrorForUser, messageOf } from '../../../lib/text/errorText';
import { showAlert } from '../../../services/alert';
import { queries } from '../../../services/data/reads';

export interface ChannelChange {
  isSaving: boolean;
  /** Whether it has worked. Says itself if not: the fallback where the failure has no better words. */
  apply(work: () => Promise<unknown>, fallback: string, title?: string): Promise<boolean>;
  /** Whatever shows the channel loads again. Done when this screen shows how it is now. */
  announce(): Promise<void>;
}

/** One change of the channel at a time. */
export function useChannelChange(): ChannelChange {
  const { refreshThreads } = useChat();
  const [isSaving, setSaving] = useState(false);
  const isBusy = useRef(false);

  async function announce() {
    void refreshThreads();
    await queries.invalidateQueries({ queryKey: ['threads'] });
  }

  async function apply(work: () => Promise<unknown>, fallback: string, title = 'Error'): Promise<boolean> {
    if (isBusy.current) return false;
    isBusy.current = true;
    setSaving(true);
    try {
      await work();
      await announce();
      return true;
    } catch (error) {
      console.warn('[ChannelSettings] Not changed:', messageOf(error));
      showAlert(title, formatErrorForUser(error, fallback));
      return false;
    } finally {
      isBusy.current = false;
      setSaving(false);
    }
  }
  return { isSaving, apply, announce };
}

interface Question {
  title: string;
  message: string;
  yes: string;
  isDestructive?: boolean;
}

export function ask({ title, message, yes, isDestructive }: Question, onYes: () => void): void {
  showAlert(title, message, [
    { text: 'Cancel', style: 'cancel' },
    { text: yes, style: isDestructive ? 'destructive' : 'default', onPress: onYes },
  ]);
}
