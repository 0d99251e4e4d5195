import { inTurn } from '@/services/device/turns';

import type { ChatMessage, SendMessagePayload, UploadPayload } from '../types';

import { findHeldMessage, letGo } from './held';
import { forgetOperation } from './outbox';
import { tellMessage } from './outcomes';
import { whenPosted } from './post';
import { markMessage } from './messages';
import { openStore } from './storage';
import { forgetFile } from './waitingFiles';

interface Waiting {
  id: string;
  op_type: 'send_message' | 'upload_file';
  payload: string;
}

/**
 * Takes back what the server doesn't have yet of a message. True if that was the whole message. Otherwise the message must
 * also be deleted on the server, or stays there without the files that were still on this phone.
 */
export async function withdrawMessage(message: ChatMessage): Promise<boolean> {
  const { id } = message;
  const held = await findHeldMessage(message);
  // The message must not be sent when its turn comes.
  if (held) letGo(held);
  await whenPosted();
  for (const file of held?.payload.attachments ?? []) await forgetFile(file);
  // This waits while messages are being sent.
  return inTurn('sentrova-chat-messages', async () => {
    const store = await openStore();
    if (!store) return held !== undefined || message.localDeliveryStatus === 'failed';
    const waiting = await store.read<Waiting>(
      "SELECT id, op_type, payload FROM outbox_ops WHERE message_id = ? AND op_type <> 'toggle_reaction'",
      id,
    );
    const isStored = waiting.some(({ op_type }) => op_type === 'upload_file');
    const files = waiting.flatMap(({ payload }) => {
      const { attachments = [], file } = JSON.parse(payload) as Partial<SendMessagePayload & UploadPayload>;
      return file ? [file] : attachments;
    });
    const forgotten = waiting.map((operation) => forgetOperation(operation.id));
    const gone = await store.write(
      ...forgotten,
      isStored
        ? markMessage(id, 'synced')
        : [
            "DELETE FROM messages_local WHERE id = ?1 AND (?2 > 0 OR local_status IN ('queued', 'failed'))",
            ...[id, waiting.length],
          ],
    );
    for (const file of files) await forgetFile(file);
    if (isStored) await tellMessage(id);
    return !isStored && (gone > 0 || held !== undefined);
  });
}
