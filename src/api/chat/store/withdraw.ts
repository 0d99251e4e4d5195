import { inTurn } from '@/services/device/turns';

import type { ChatMessage, SendMessagePayload } from '../types';

import { forgetFile } from './deliver';
import { forgetOperation } from './outbox';
import { whenPosted } from './post';
import { openStore } from './storage';

/**
 * Takes back a message that is still only on this phone. False when the server has it already: then it must be deleted
 * there.
 */
export async function withdrawMessage({ id }: ChatMessage): Promise<boolean> {
  await whenPosted();
  // Not while it is being sent.
  return inTurn('sentrova-chat-messages', async () => {
    const store = await openStore();
    const waiting = await store?.read<{ operationId: string | null; payload: string | null }>(
      `SELECT outbox_ops.id AS operationId, outbox_ops.payload AS payload
       FROM messages_local LEFT JOIN outbox_ops ON message_id = messages_local.id AND op_type = 'send_message'
       WHERE messages_local.id = ? AND (outbox_ops.id IS NOT NULL OR local_status IN ('queued', 'failed'))`,
      id,
    );
    if (!store || !waiting?.[0]) return false;
    const { operationId, payload } = waiting[0];
    await store.write(forgetOperation(operationId ?? ''), ['DELETE FROM messages_local WHERE id = ?', id]);
    const { attachments = [] } = JSON.parse(payload ?? '{}') as Partial<SendMessagePayload>;
    for (const file of attachments) await forgetFile(file);
    return true;
  });
}
