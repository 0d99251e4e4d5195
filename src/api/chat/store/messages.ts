import type { Statement } from '@/services/device/database';

import type { ChatMessage, LocalDeliveryStatus } from '../types';

import { openStore } from './storage';

/**
 * A message that is stored again gets this status. What the server sends doesn't mark it as delivered while some of its
 * files are still to be sent, or wait for the writer's decision.
 */
const STATUS_NOW = `
  CASE WHEN excluded.local_status = 'synced' AND EXISTS (
    SELECT 1 FROM outbox_ops WHERE message_id = messages_local.id
      AND (op_type = 'upload_file' OR op_type = 'send_message'
        AND (status <> 'permanently_failed' OR json_array_length(payload, '$.attachments') > 0))
  ) THEN messages_local.local_status ELSE excluded.local_status END`;

/** Stores all messages in one statement: in a browser, each statement takes as long as two hundred rows. */
export function keepMessages(
  threadId: string,
  messages: ChatMessage[],
  status: LocalDeliveryStatus,
  statusNow = STATUS_NOW,
): Statement {
  const rows = messages.map((message) => ({ id: message.id, createdAt: timeOf(message), message }));
  return [
    `INSERT INTO messages_local (id, thread_id, payload, created_at, local_status, client_message_id, updated_at)
     SELECT value ->> 'id', ?1, value -> 'message', value ->> 'createdAt', ?2,
       CASE WHEN ?2 <> 'synced' THEN value ->> 'id' END, ?3
     FROM json_each(?4) WHERE true
     ON CONFLICT (id) DO UPDATE SET payload = excluded.payload, created_at = excluded.created_at,
       local_status = ${statusNow}, updated_at = excluded.updated_at`,
    threadId,
    status,
    Date.now(),
    JSON.stringify(rows),
  ];
}

export async function cacheMessages(
  threadId: string,
  messages: ChatMessage[],
  status: LocalDeliveryStatus = 'synced',
): Promise<void> {
  if (messages.length > 0) await (await openStore())?.write(keepMessages(threadId, messages, status));
}

/**
 * Takes over the thread's newest messages as the server lists them. Unsent messages stay, and so do those that came in while
 * the list was being loaded.
 */
export async function reconcileThreadCache(threadId: string, messages: ChatMessage[]): Promise<void> {
  const store = await openStore();
  if (messages.length === 0) {
    await store?.write([
      "DELETE FROM messages_local WHERE thread_id = ? AND local_status = 'synced'",
      threadId,
    ]);
    return;
  }
  const times = messages.map(timeOf);
  await store?.write(
    [
      `DELETE FROM messages_local WHERE thread_id = ? AND local_status = 'synced' AND created_at BETWEEN ? AND ?
         AND id NOT IN (SELECT value FROM json_each(?))`,
      threadId,
      Math.min(...times),
      Math.max(...times),
      JSON.stringify(messages.map(({ id }) => id)),
    ],
    keepMessages(threadId, messages, 'synced'),
  );
}

/** Forgets a thread's messages from before the given one, as some between them may be missing. */
export async function forgetMessagesBefore(threadId: string, message: ChatMessage): Promise<void> {
  await (
    await openStore()
  )?.write([
    "DELETE FROM messages_local WHERE thread_id = ? AND local_status = 'synced' AND created_at < ?",
    threadId,
    timeOf(message),
  ]);
}

/** The thread's messages on this phone, the newest first, each with its delivery state. */
export async function getCachedMessages(threadId: string, limit = 100): Promise<ChatMessage[]> {
  const store = await openStore();
  const rows = await store?.read<MessageRow>(
    `SELECT payload, local_status FROM messages_local WHERE thread_id = ?
     ORDER BY created_at DESC, rowid DESC LIMIT ?`,
    threadId,
    limit,
  );
  return (rows ?? []).map(toMessage);
}

export async function getCachedMessage(id: string): Promise<ChatMessage | null> {
  const store = await openStore();
  const rows = await store?.read<MessageRow>(
    'SELECT payload, local_status FROM messages_local WHERE id = ?',
    id,
  );
  return rows?.[0] ? toMessage(rows[0]) : null;
}

export async function setLocalMessageStatus(id: string, status: LocalDeliveryStatus): Promise<void> {
  await (await openStore())?.write(markMessage(id, status));
}

export function markMessage(id: string, status: LocalDeliveryStatus): Statement {
  return [
    'UPDATE messages_local SET local_status = ?1, updated_at = ?2 WHERE id = ?3 AND local_status <> ?1',
    ...[status, Date.now(), id],
  ];
}

/** Puts the server's message in the place of the phone's own. */
export async function replaceLocalMessage(localId: string, message: ChatMessage): Promise<void> {
  await (await openStore())?.write(...replaceMessage(localId, message, 'synced'));
}

export function replaceMessage(
  localId: string,
  message: ChatMessage,
  status: LocalDeliveryStatus,
): Statement[] {
  return [
    ['DELETE FROM messages_local WHERE id = ?', localId],
    keepMessages(message.threadId, [message], status, 'excluded.local_status'),
  ];
}

interface MessageRow {
  payload: string;
  local_status: LocalDeliveryStatus;
}

function toMessage({ payload, local_status }: MessageRow): ChatMessage {
  return { ...(JSON.parse(payload) as ChatMessage), localDeliveryStatus: local_status };
}

function timeOf({ createdDate }: ChatMessage): number {
  return Date.parse(createdDate) || Date.now();
}
