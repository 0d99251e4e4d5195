import type { CommunicationLog } from '@/api/texting/logs';
import type { ListedMessage } from '@/components/conversation/listItems';
import type { UnsentText } from '@/contexts/texting/unsentTexts';

import { foldRouting } from './routing';

/** A text as the conversation shows it: one from the server, or one that waits on this phone. */
export interface TextMessage extends ListedMessage {
  log?: CommunicationLog;
  /** The automatic questions and answers after this text. */
  exchange?: CommunicationLog[];
  unsent?: UnsentText;
}

/** Whether the phone service has reported that a text never arrived. */
export const isUndelivered = ({ status }: CommunicationLog) =>
  status === 'failed' || status === 'undelivered';

/** What the conversation shows. The logs are sorted from the newest, as they are loaded. */
export function textMessages(
  logs: readonly CommunicationLog[],
  unsent: readonly UnsentText[],
): TextMessage[] {
  const { shown, exchanges } = foldRouting(logs.toReversed());
  const arrived = new Set(logs.map(({ idempotencyKey }) => idempotencyKey));
  return [
    ...shown.map((log) => ({
      id: log.id,
      senderId: log.direction === 'inbound' ? 'outside' : (log.initiatedBy ?? log.senderType),
      createdDate: log.createdAt,
      text: log.body,
      isSystem: log.direction === 'system',
      log,
      exchange: exchanges.get(log.id),
    })),
    ...unsent
      .filter(({ id }) => !arrived.has(id))
      .map((text) => ({
        id: text.id,
        senderId: 'me',
        createdDate: new Date(text.createdAt).toISOString(),
        text: text.body,
        // Unsent texts come after those from the server, whatever their times.
        localDeliveryStatus: 'queued',
        unsent: text,
      })),
  ];
}
