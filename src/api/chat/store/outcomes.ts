import { messageOf } from '@/lib/text/errorText';
import type { Statement } from '@/services/device/database';

import type { ChatAttachment, OutboxOperation } from '../types';

import { tellDelivery } from './deliveries';
import { takeBackEmpty } from './emptied';
import { getCachedMessage, markMessage } from './messages';
import { forgetOperation, markOutboxFailed, MAX_TRIES, shelveOperation } from './outbox';
import { isHopeless, isRefusal } from './refusal';
import { openStore } from './storage';
import { getCachedThreads } from './threads';
import { forgetFile } from './waitingFiles';

const TOO_OLD = 'There was no connection for a day';

/** Tells the screens how a message now stands. */
export async function tellMessage(id: string): Promise<void> {
  const message = await getCachedMessage(id);
  if (message) tellDelivery({ kind: 'message', threadId: message.threadId, message });
}

/** Ends the upload of a file. With the last of its files, the message is delivered. */
export async function settleMessage(
  messageId: string,
  operationId: string,
  attachment?: ChatAttachment,
): Promise<void> {
  const addFile: Statement[] = attachment
    ? [
        [
          `UPDATE messages_local SET payload = json_insert(payload, '$.attachments[#]', json(?1))
           WHERE id = ?2 AND NOT ifnull(payload ->> '$.isDeleted', 0)
             AND NOT EXISTS (SELECT 1 FROM json_each(payload, '$.attachments') WHERE value ->> 'id' = ?3)`,
          ...[JSON.stringify(attachment), messageId, attachment.id],
        ],
      ]
    : [];
  await (
    await openStore()
  )?.write(forgetOperation(operationId), ...addFile, [
    `UPDATE messages_local SET local_status = 'synced'
     WHERE id = ?1 AND NOT EXISTS (SELECT 1 FROM outbox_ops WHERE message_id = ?1 AND op_type = 'upload_file')`,
    messageId,
  ]);
  await tellMessage(messageId);
}

/** Notes a refused operation. After some tries, or if another one is useless, it is given up. */
export async function refuseOperation(operation: OutboxOperation, error: unknown): Promise<void> {
  const tries = operation.retryCount + 1;
  const isOver = tries >= MAX_TRIES || isHopeless(error);
  if (isOver && operation.opType !== 'send_message') return giveUp(operation, messageOf(error));
  await markOutboxFailed(operation.id, tries);
  if (operation.opType !== 'send_message') return;
  const { localMessageId, text } = operation.payload;
  await failMessage(localMessageId);
  if (isOver && !(await isListed(operation.threadId))) {
    tellDelivery({ kind: 'shutOut', threadId: operation.threadId, text });
  }
}

/** Until the phone knows any conversation, each counts as listed. */
async function isListed(threadId: string): Promise<boolean> {
  const threads = await getCachedThreads();
  return threads.length === 0 || threads.some(({ id }) => id === threadId);
}

/**
 * Stops sending an operation that has waited so long that only its writer can say whether it still makes sense. Its files
 * are kept, since nobody can take the same photo twice.
 */
export async function shelve(operation: OutboxOperation): Promise<void> {
  if (operation.opType === 'toggle_reaction') return giveUp(operation, TOO_OLD);
  await (await openStore())?.write(shelveOperation(operation.id));
  await failMessage(
    operation.opType === 'send_message' ? operation.payload.localMessageId : operation.payload.messageId,
  );
}

/** Deletes a message if nothing would be left of it without the file that can't be sent. Returns whether it did. */
export async function dropIfEmpty(
  { id, threadId }: Pick<OutboxOperation, 'id' | 'threadId'>,
  messageId: string,
  reason: string,
): Promise<boolean> {
  const store = await openStore();
  const others = await store?.read(
    "SELECT 1 FROM outbox_ops WHERE message_id = ? AND op_type = 'upload_file' AND id <> ?",
    ...[messageId, id],
  );
  if (others?.length || !(await takeBackEmpty(messageId))) return false;
  await store?.write(forgetOperation(id), ['DELETE FROM messages_local WHERE id = ?', messageId]);
  tellDelivery({ kind: 'lostMessage', threadId, messageId, reason });
  return true;
}

async function giveUp(operation: OutboxOperation, reason: string): Promise<void> {
  const { id, threadId } = operation;
  if (operation.opType === 'upload_file') {
    const { messageId, file } = operation.payload;
    const hasText = Boolean((await getCachedMessage(messageId))?.text);
    try {
      if (!hasText && (await dropIfEmpty(operation, messageId, reason))) return forgetFile(file);
    } catch (error) {
      // Without an answer, the next run gives the file up.
      if (!isRefusal(error)) return;
    }
    await settleMessage(messageId, id);
    await forgetFile(file);
    tellDelivery({ kind: 'lostFile', threadId, messageId, reason });
  } else if (operation.opType === 'toggle_reaction') {
    await (await openStore())?.write(forgetOperation(id));
    tellDelivery({ kind: 'refusedReaction', threadId, reaction: operation.payload });
  }
}

async function failMessage(id: string): Promise<void> {
  await (await openStore())?.write(markMessage(id, 'failed'));
  await tellMessage(id);
}

/** Marks all messages that couldn't be sent just now as waiting. */
export async function showWaiting(): Promise<void> {
  const store = await openStore();
  const waiting = await store?.read<{ id: string }>(
    `SELECT id FROM messages_local WHERE local_status <> 'queued'
       AND id IN (SELECT message_id FROM outbox_ops WHERE op_type = 'send_message' AND status IN ('pending', 'processing'))`,
  );
  if (!store || !waiting?.length) return;
  await store.write(...waiting.map(({ id }) => markMessage(id, 'queued')));
  for (const { id } of waiting) await tellMessage(id);
}
