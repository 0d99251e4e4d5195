import { waitAfter } from '@/lib/state/waitAfter';
import type { Statement } from '@/services/device/database';

import type { OutboxOperation } from '../types';

import { openStore } from './storage';

/** Files are sent beside the messages, so that these don't wait for a large file. */
export type Lane = 'messages' | 'files';

export const MAX_TRIES = 5;

type NewOperation = Pick<OutboxOperation, 'id' | 'opType' | 'threadId' | 'messageId' | 'payload'> & {
  nextAttemptAt?: number;
};

interface OperationRow {
  id: string;
  op_type: OutboxOperation['opType'];
  thread_id: string;
  message_id: string | null;
  payload: string;
  status: OutboxOperation['status'];
  retry_count: number;
  next_attempt_at: number;
  created_at: number;
  updated_at: number;
}

/** Puts an operation into the outbox. False if the phone has no database. */
export async function enqueueOutboxOperation(operation: NewOperation): Promise<boolean> {
  const store = await openStore();
  await store?.write(keepOperation(operation));
  return store !== null;
}

export function keepOperation(operation: NewOperation): Statement {
  const now = Date.now();
  const { id, opType, threadId, messageId = null, payload, nextAttemptAt = now } = operation;
  return [
    `INSERT INTO outbox_ops (id, op_type, thread_id, message_id, payload, next_attempt_at, created_at, updated_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET payload = excluded.payload, status = 'pending',
       next_attempt_at = excluded.next_attempt_at, updated_at = excluded.updated_at`,
    ...[id, opType, threadId, messageId, JSON.stringify(payload), nextAttemptAt, now, now],
  ];
}

/**
 * The operations that are due, in the order in which they were written. A message that has to wait holds up what follows it
 * in the same conversation. Operations that are marked as being sent are included: only the caller sends, so an app that
 * ended has left them so. An operation from later than now doesn't wait, since the phone's clock was put back.
 */
export async function getPendingOutboxOperations(
  limit = 50,
  lane: Lane = 'messages',
): Promise<OutboxOperation[]> {
  const store = await openStore();
  const rows = await store?.read<OperationRow>(
    `SELECT * FROM outbox_ops AS due
     WHERE status <> 'permanently_failed' AND (next_attempt_at <= ?1 OR updated_at > ?1)
       AND (op_type = 'upload_file') = ?2
       AND NOT EXISTS (
         SELECT 1 FROM outbox_ops AS earlier
         WHERE earlier.thread_id = due.thread_id AND earlier.rowid < due.rowid
           AND earlier.op_type = 'send_message' AND earlier.status = 'failed' AND earlier.next_attempt_at > ?1
           AND earlier.updated_at <= ?1
       )
     ORDER BY rowid LIMIT ?3`,
    ...[Date.now(), lane === 'files' ? 1 : 0, limit],
  );
  return (rows ?? []).map(toOperation);
}

export async function markOutboxProcessing(id: string): Promise<void> {
  await (await openStore())?.write(takeUpOperation(id));
}

export function takeUpOperation(id: string): Statement {
  return ["UPDATE outbox_ops SET status = 'processing', updated_at = ? WHERE id = ?", Date.now(), id];
}

export async function markOutboxCompleted(id: string): Promise<void> {
  await (await openStore())?.write(forgetOperation(id));
}

export function forgetOperation(id: string): Statement {
  return ['DELETE FROM outbox_ops WHERE id = ?', id];
}

/** Notes how many tries have failed. After `MAX_TRIES` the operation is given up. */
export async function markOutboxFailed(id: string, tries: number): Promise<void> {
  const now = Date.now();
  const isGivenUp = tries >= MAX_TRIES;
  if (isGivenUp) {
    console.warn(
      `[ChatOffline] Operation ${id} exceeded max retries (${MAX_TRIES}), marking as permanently failed`,
    );
  }
  await (
    await openStore()
  )?.write([
    'UPDATE outbox_ops SET status = ?, retry_count = ?, next_attempt_at = ?, updated_at = ? WHERE id = ?',
    ...[isGivenUp ? 'permanently_failed' : 'failed', tries, now + waitAfter(tries), now, id],
  ]);
}

/** Stops sending an operation. It stays on the phone, with its files, for its writer to decide. */
export function shelveOperation(id: string): Statement {
  return ["UPDATE outbox_ops SET status = 'permanently_failed', updated_at = ? WHERE id = ?", Date.now(), id];
}

/** Makes the operations of a message that was given up pending again, as if it had just been written. */
export function reviveOperations(messageId: string): Statement {
  return [
    `UPDATE outbox_ops SET status = 'pending', retry_count = 0, next_attempt_at = ?1, created_at = ?1, updated_at = ?1
     WHERE message_id = ?2 AND op_type <> 'toggle_reaction'`,
    ...[Date.now(), messageId],
  ];
}

/** Gives the number of operations that were deleted. */
export async function clearOutbox(): Promise<number> {
  const cleared = (await (await openStore())?.write(['DELETE FROM outbox_ops'])) ?? 0;
  console.log(`[ChatOffline] Cleared ${cleared} outbox operations`);
  return cleared;
}

/** How many operations are still to be sent. */
export async function getOutboxCount(): Promise<number> {
  const rows = await (
    await openStore()
  )?.read<{ waiting: number }>(
    "SELECT count(*) AS waiting FROM outbox_ops WHERE status <> 'permanently_failed'",
  );
  return rows?.[0]?.waiting ?? 0;
}

/** When the next refused operation may be tried again. Infinity if none was refused, null if nothing waits. */
export async function getNextAttempt(): Promise<number | null> {
  const store = await openStore();
  const rows = await store?.read<{ waiting: number; next: number | null }>(
    `SELECT count(*) AS waiting, min(CASE WHEN next_attempt_at > ? THEN next_attempt_at END) AS next
     FROM outbox_ops WHERE status <> 'permanently_failed'`,
    Date.now(),
  );
  return rows?.[0]?.waiting ? (rows[0].next ?? Infinity) : null;
}

function toOperation(row: OperationRow): OutboxOperation {
  return {
    id: row.id,
    opType: row.op_type,
    threadId: row.thread_id,
    messageId: row.message_id ?? undefined,
    payload: JSON.parse(row.payload),
    status: row.status,
    retryCount: row.retry_count,
    nextAttemptAt: row.next_attempt_at,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
  } as OutboxOperation;
}
