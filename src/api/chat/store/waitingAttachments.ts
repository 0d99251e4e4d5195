import type { ChatAttachment, ChatMessage, PendingAttachment } from '../types';

import { findHeldMessage } from './held';
import { whenPosted } from './post';
import { openStore } from './storage';
import { locateFile } from './waitingFiles';

/** The files of a message that the server hasn't got yet, under the addresses that they have on this phone. */
export async function getWaitingAttachments(
  message: Pick<ChatMessage, 'id' | 'senderId'>,
): Promise<ChatAttachment[]> {
  await whenPosted();
  const held = await findHeldMessage(message);
  if (held) return Promise.all(held.payload.attachments.map(toAttachment));
  const store = await openStore();
  const rows = await store?.read<{ payload: string }>(
    `SELECT payload FROM outbox_ops WHERE message_id = ? AND op_type IN ('send_message', 'upload_file')
     ORDER BY rowid`,
    message.id,
  );
  const files = (rows ?? []).flatMap(({ payload }) => {
    const { attachments = [], file } = JSON.parse(payload) as Payload;
    return file ? [file] : attachments;
  });
  return Promise.all(files.map(toAttachment));
}

type Payload = { attachments?: PendingAttachment[]; file?: PendingAttachment };

async function toAttachment(file: PendingAttachment): Promise<ChatAttachment> {
  const { id, name, mimeType, size = null } = file;
  return { id, url: await locateFile(file), mimeType, fileName: name, fileSize: size };
}
