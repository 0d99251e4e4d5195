import type { ChatAttachment, PendingAttachment } from '../types';

import { whenPosted } from './post';
import { openStore, waitingFiles } from './storage';

/** The files of a message that the server hasn't got yet, under the addresses that they have on this phone. */
export async function getWaitingAttachments(messageId: string): Promise<ChatAttachment[]> {
  await whenPosted();
  const store = await openStore();
  const rows = await store?.read<{ payload: string }>(
    `SELECT payload FROM outbox_ops WHERE message_id = ? AND op_type IN ('send_message', 'upload_file')
     ORDER BY rowid`,
    messageId,
  );
  const files = (rows ?? []).flatMap(({ payload }) => {
    const { attachments = [], file } = JSON.parse(payload) as Payload;
    return file ? [file] : attachments;
  });
  return Promise.all(files.map(toAttachment));
}

type Payload = { attachments?: PendingAttachment[]; file?: PendingAttachment };

async function toAttachment({ id, uri, name, mimeType, size }: PendingAttachment): Promise<ChatAttachment> {
  const kept = await waitingFiles.find(id).catch(() => null);
  return { id, url: kept ?? uri, mimeType, fileName: name, fileSize: size ?? null };
}
