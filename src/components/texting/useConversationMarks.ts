import type { SmsConversation } from '@/api/texting/conversations';
import {
  archiveSmsConversation,
  resolveConversation,
  snoozeConversation,
  SNOOZES,
  unresolveConversation,
  unsnoozeConversation,
  type Marked,
} from '@/api/texting/marks';
import { useAuth } from '@/contexts/session/AuthProvider';
import { countOf } from '@/lib/text/countOf';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';
import { feel } from '@/services/device/feel';

import { nameOfPhone } from './texts';

/** Asks for how many hours to snooze. Null when nothing was chosen. */
function askForSnooze(title: string, message: string): Promise<number | null> {
  return new Promise((choose) =>
    showAlert(title, message, [
      ...SNOOZES.map(({ label, hours }) => ({ text: label, onPress: () => choose(hours) })),
      { text: 'Cancel', style: 'cancel', onPress: () => choose(null) },
    ]),
  );
}

type Shown = Pick<SmsConversation, 'phoneNumber'> & Partial<Pick<SmsConversation, 'lastMessageAt'>>;
type Conversation = Shown & Pick<SmsConversation, 'resolvedAt' | 'snoozedUntil' | 'contact'>;

/** What a team can do with its conversations. Each function tells the user itself when it fails. */
export function useConversationMarks(channelTag: string) {
  const userId = useAuth().user?.chatUserId ?? '';
  const markedOf = ({ phoneNumber, lastMessageAt: seenAt }: Shown): Marked => ({
    channelTag,
    phoneNumber,
    userId,
    seenAt,
  });
  const run = (what: string, task: () => Promise<void>) =>
    attempt(task, {
      failureTitle: 'Error',
      failureMessage: `Failed to ${what} conversation. Please try again.`,
      then: () => feel('success'),
    });

  const resolve = (one: Conversation) => run('resolve', () => resolveConversation(markedOf(one)));
  const unresolve = (one: Conversation) => run('unresolve', () => unresolveConversation(markedOf(one)));
  const archive = (one: Conversation) => run('archive', () => archiveSmsConversation(markedOf(one)));

  async function snooze(one: Conversation): Promise<boolean> {
    if (one.snoozedUntil) return run('unsnooze', () => unsnoozeConversation(markedOf(one)));
    const hours = await askForSnooze('Snooze Conversation', 'How long would you like to snooze?');
    return hours !== null && run('snooze', () => snoozeConversation(markedOf(one), hours));
  }

  function showOptions(one: Conversation): void {
    showAlert(nameOfPhone(one.phoneNumber, one.contact), undefined, [
      one.resolvedAt
        ? { text: 'Unresolve', onPress: () => void unresolve(one) }
        : { text: 'Resolve', onPress: () => void resolve(one) },
      one.resolvedAt
        ? { text: 'Archive', onPress: () => void archive(one) }
        : { text: one.snoozedUntil ? 'Unsnooze' : 'Snooze', onPress: () => void snooze(one) },
      { text: 'Cancel', style: 'cancel' },
    ]);
  }

  /** Marks all of these conversations, and tells the user how many of them failed. */
  async function toAll(
    conversations: readonly Shown[],
    mark: (marked: Marked) => Promise<void>,
    done: string,
  ): Promise<void> {
    const ends = await Promise.allSettled(conversations.map((one) => mark(markedOf(one))));
    const failures = ends.filter(({ status }) => status === 'rejected').length;
    if (failures < conversations.length) feel('success');
    if (failures === 0) return;
    showAlert('Error', `${countOf(failures, 'conversation')} could not be ${done}. Please try again.`);
  }

  return {
    resolve,
    unresolve,
    archive,
    snooze,
    showOptions,
    resolveAll: (all: readonly Shown[]) => toAll(all, resolveConversation, 'resolved'),
    async snoozeAll(all: readonly Shown[]): Promise<boolean> {
      const hours = await askForSnooze('Snooze Selected', 'How long?');
      if (hours === null) return false;
      await toAll(all, (marked) => snoozeConversation(marked, hours), 'snoozed');
      return true;
    },
  };
}

export type ConversationMarks = ReturnType<typeof useConversationMarks>;
