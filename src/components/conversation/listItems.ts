import { formatDayLocally, type DayForm } from '@/lib/time/days';

/** What a list needs of a message; chats, care teams and texts each have more. */
export interface ListedMessage {
  id: string;
  senderId: string;
  /** An ISO instant. */
  createdDate: string;
  text: string;
  isSystem?: boolean;
  /** Only for the user's own messages. Those that wait to be sent stand last, whatever time the phone's clock gave them. */
  localDeliveryStatus?: string;
}

export type ConversationListItem<Message extends ListedMessage = ListedMessage> =
  | { kind: 'date'; id: string; date: string }
  | { kind: 'system'; id: string; text: string }
  | { kind: 'message'; id: string; message: Message; isFirstInGroup: boolean; isLastInGroup: boolean };

/** The rows of a conversation from the oldest to the newest: days, notices, and messages grouped by their sender. */
export function buildListItems<Message extends ListedMessage>(
  messages: readonly Message[],
): ConversationListItem<Message>[] {
  const items: ConversationListItem<Message>[] = [];
  let day = '';
  let latest = -Infinity;
  for (const message of inOrder(messages)) {
    const { id, text, createdDate, isSystem } = message;
    latest = Math.max(latest, Date.parse(createdDate));
    const sentAt = new Date(latest);
    if (dayKey(sentAt) !== day) {
      day = dayKey(sentAt);
      items.push({ kind: 'date', id: `date-${day}`, date: formatDateLabel(sentAt) });
    }
    items.push(
      isSystem
        ? { kind: 'system', id, text }
        : { kind: 'message', id, message, isFirstInGroup: true, isLastInGroup: true },
    );
  }
  items.forEach((item, index) => {
    const next = items[index + 1];
    if (item.kind !== 'message' || next?.kind !== 'message') return;
    if (item.message.senderId === next.message.senderId) {
      item.isLastInGroup = next.isFirstInGroup = false;
    }
  });
  return items;
}

/** "Today", "Yesterday", or "Monday, March 3" unless the day is to be written otherwise. */
export function formatDateLabel(date: Date, now = new Date(), form: DayForm = 'Monday, January 5'): string {
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (dayKey(date) === dayKey(now)) return 'Today';
  if (dayKey(date) === dayKey(yesterday)) return 'Yesterday';
  return formatDayLocally(date, form);
}

function inOrder<Message extends ListedMessage>(messages: readonly Message[]): Message[] {
  return messages
    .map((message) => ({ message, waits: isWaiting(message), at: Date.parse(message.createdDate) }))
    .sort((one, other) => Number(one.waits) - Number(other.waits) || one.at - other.at)
    .map(({ message }) => message);
}

const isWaiting = ({ localDeliveryStatus }: ListedMessage) =>
  localDeliveryStatus === 'sending' || localDeliveryStatus === 'queued';

const dayKey = (date: Date) => `${date.getFullYear()}-${date.getMonth()}-${date.getDate()}`;
