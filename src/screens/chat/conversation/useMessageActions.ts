import * as Clipboard from 'expo-clipboard';

import { pinMessage, unpinMessage } from '@/api/chat/pinnedMessages';
import { pinnedMessages } from '@/api/chat/reads';
import { deletions } from '@/api/chat/store/deletions';
import { isUnsent } from '@/api/chat/store/mergeMessages';
import type { ChatMessage } from '@/api/chat/types';
import { askForText } from '@/components/overlays/askForText';
import type { ThreadMessages } from '@/contexts/chat/threadMessages';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatErrorForUser } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { askFirst, offerAgain } from '@/services/ask';
import { changed } from '@/services/data/reads';

const MAX_TEXT_LENGTH = 4000;

/** What a reader or writer can do with a message. */
export function useMessageActions(threadId: string, messages: ThreadMessages, canPin: boolean) {
  const pins = useLoaded(canPin ? pinnedMessages(threadId) : null).data;
  const isPinned = (message: ChatMessage) => Boolean(pins?.some(({ messageId }) => messageId === message.id));

  async function togglePin(message: ChatMessage) {
    try {
      await (isPinned(message) ? unpinMessage : pinMessage)(threadId, message.id);
      changed('threads', threadId, 'pinned');
    } catch (error) {
      showAlert('Error', formatErrorForUser(error, 'Failed to pin/unpin message.'));
    }
  }

  async function edit(message: ChatMessage, draft = message.text) {
    if (isUnsent(message)) {
      showAlert('Not sent yet', 'You can edit this message as soon as it has been sent.');
      return;
    }
    const text = await askForText({
      title: 'Edit message',
      label: 'Message',
      text: draft,
      draftKey: `edit of ${message.id}`,
      multiline: true,
      maxLength: MAX_TEXT_LENGTH,
    });
    if (!text?.trim() || text === message.text) return;
    await messages
      .edit(message, text)
      .catch((error) =>
        offerAgain('Message not edited', formatErrorForUser(error, 'Failed to edit message.'), () =>
          edit(message, text),
        ),
      );
  }

  function tellIfWaiting({ id }: ChatMessage) {
    const isWithOthers = messages.current().messages.some((shown) => shown.id === id);
    if (!isWithOthers || !deletions.find(id)) return;
    showAlert(
      'Not deleted for others yet',
      "You're offline. Others can still read the message until you reconnect.",
    );
  }

  function remove(message: ChatMessage) {
    const doRemove = () =>
      messages
        .remove(message)
        .then(() => tellIfWaiting(message))
        .catch((error) =>
          showAlert('Message not deleted', formatErrorForUser(error, 'Failed to delete message.')),
        );
    askFirst('Delete message?', 'This cannot be undone.', {
      yes: 'Delete',
      isDestructive: true,
      then: doRemove,
    });
  }

  return { isPinned, togglePin, edit, remove, copy, showHistory };
}

function copy({ text }: ChatMessage): void {
  if (text) void Clipboard.setStringAsync(text);
}

function showHistory({ editHistory }: ChatMessage): void {
  const texts = editHistory.map(({ previousText }, index) => `${index + 1}. ${previousText}`);
  showAlert('Edit history', texts.join('\n\n') || 'No edits yet.');
}
