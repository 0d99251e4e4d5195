import type { AccountId } from '@/lib/ids';

import { uploadAttachment } from '../attachments';
import { sendMessage } from '../messages';
import { toggleReaction } from '../reactions';
import type {
  ChatAttachment,
  ChatMessage,
  OutboxOperation,
  PendingAttachment,
  SendMessagePayload,
  ToggleReactionPayload,
  UploadPayload,
} from '../types';

import { GONE, isEmptied } from './emptied';
import { getCachedMessage, markMessage, replaceMessage } from './messages';
import { forgetOperation, keepOperation, markOutboxCompleted, takeUpOperation } from './outbox';
import { dropIfEmpty, settleMessage, tellMessage } from './outcomes';
import { isStoreOf, openStore } from './storage';
import { uploadProgress } from './uploadProgress';
import { forgetFile, locateFile } from './waitingFiles';

/**
 * Sends an operation of the outbox. Each step can be repeated, and the phone notes that it is done before the next one
 * begins.
 */
export async function deliver(operation: OutboxOperation, userId: AccountId): Promise<void> {
  if (operation.opType === 'send_message' && isMessage(operation.payload)) {
    await deliverMessage(operation, operation.payload, userId);
  } else if (operation.opType === 'toggle_reaction' && isReaction(operation.payload)) {
    await toggleReaction(userId, { ...operation.payload, threadId: operation.threadId });
    await markOutboxCompleted(operation.id);
  } else if (operation.opType === 'upload_file') {
    await deliverFile(operation, operation.payload);
  } else {
    await markOutboxCompleted(operation.id);
  }
}

async function deliverMessage(
  operation: OutboxOperation,
  payload: SendMessagePayload,
  userId: AccountId,
): Promise<void> {
  const { id, threadId } = operation;
  const { localMessageId, text, attachments = [], ...options } = payload;
  if ((await isEmptied(text, attachments)) && (await dropIfEmpty(operation, localMessageId, GONE))) return;
  const store = await openStore();
  // Sending doesn't wait until the phone has written this, so that a short signal isn't missed.
  void store
    ?.write(takeUpOperation(id), markMessage(localMessageId, 'sending'))
    .then((changed) => (changed > 0 ? tellMessage(localMessageId) : undefined))
    .catch(() => {});
  const stored = await sendMessage(userId, threadId, text, { ...options, id: localMessageId });
  // If somebody else has signed in meanwhile, the database is theirs now.
  if (!store || !isStoreOf(userId)) return;

  const files = findMissing(stored, attachments);
  const uploads = files.map((file) =>
    keepOperation({
      id: `outbox_file_${file.id}`,
      opType: 'upload_file',
      threadId,
      messageId: stored.id,
      payload: { messageId: stored.id, file },
    }),
  );
  await store.write(
    ...replaceMessage(localMessageId, stored, files.length > 0 ? 'sending' : 'synced'),
    ...uploads,
    forgetOperation(id),
  );
  await tellMessage(stored.id);
  for (const file of attachments) if (!files.includes(file)) await forgetFile(file);
}

/** The files that the server doesn't have yet. An earlier try or another browser tab may have sent some. */
export function findMissing({ attachments }: ChatMessage, files: PendingAttachment[]): PendingAttachment[] {
  return files.filter(({ id }) => !attachments.some((attachment) => attachment.id === id));
}

async function deliverFile({ id }: OutboxOperation, { messageId, file }: UploadPayload): Promise<void> {
  const isDeleted = (await getCachedMessage(messageId))?.isDeleted;
  const attachment = isDeleted ? undefined : await uploadKeptFile(messageId, file);
  await settleMessage(messageId, id, attachment);
  await forgetFile(file);
}

export async function uploadKeptFile(messageId: string, file: PendingAttachment): Promise<ChatAttachment> {
  const uri = await locateFile(file);
  const tell = (part?: number) => uploadProgress.change({ [file.id]: part });
  return uploadAttachment(messageId, { ...file, uri }, tell).finally(() => tell());
}

function isMessage({ localMessageId, text }: Partial<SendMessagePayload>): boolean {
  return Boolean(localMessageId) && typeof text === 'string';
}

/** The message's author isn't required, since they may have left the firm. */
function isReaction({ messageId, emoji, reactorName }: Partial<ToggleReactionPayload>): boolean {
  return Boolean(messageId && emoji && reactorName);
}
