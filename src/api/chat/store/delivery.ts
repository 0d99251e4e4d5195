import { AppState } from 'react-native';

import type { AccountId } from '@/lib/ids';
import { shareNextRun } from '@/lib/state/shareNextRun';
import { waitAfter } from '@/lib/state/waitAfter';
import { messageOf } from '@/lib/text/errorText';
import { inTurn } from '@/services/device/turns';
import { mayChange } from '@/services/viewedPerson';

import type { OutboxOperation } from '../types';

import { deliver } from './deliver';
import { refuseOperation, shelve, showWaiting } from './outcomes';
import { getNextAttempt, getPendingOutboxOperations, MAX_TRIES, type Lane } from './outbox';
import { isRefusal } from './refusal';
import { getSessionOwner, getStoreOwner, isStoreOf } from './storage';

export { clearOutbox, getOutboxCount } from './outbox';

export interface OutboxFlushResult {
  processed: number;
  failed: number;
  skipped: number;
}

const READ_AT_ONCE = 100;
/** Messages that are older than this are sent only if their writer asks for it. */
export const SHELVED_AFTER_MS = 86_400_000;
const HOUR_MS = 3_600_000;

/** Of each kind only one run goes on at a time, even if several browser tabs are open. */
const runs = {
  messages: shareNextRun(() => inTurn('sentrova-chat-messages', () => run('messages'))),
  files: shareNextRun(() => inTurn('sentrova-chat-files', () => run('files'))),
};
let fruitlessRuns = 0;
let nextRun: ReturnType<typeof setTimeout> | undefined;

/**
 * Sends what waits, messages in the order in which they were written, and tries again later by itself. Any number of screens
 * and tabs may ask for it at once.
 */
export async function flushChatOutbox(userId: AccountId): Promise<OutboxFlushResult> {
  if (!isStoreOf(userId)) return { processed: 0, failed: 0, skipped: 0 };
  const messages = await runs.messages();
  const files = await runs.files();
  const result = {
    processed: messages.processed + files.processed,
    failed: messages.failed + files.failed,
    skipped: messages.skipped + files.skipped,
  };
  if (result.skipped > 0) {
    const { processed, failed, skipped } = result;
    console.log(`[ChatOffline] Outbox flush: processed=${processed}, failed=${failed}, skipped=${skipped}`);
  }
  await planNextRun(userId, result);
  return result;
}

async function run(lane: Lane): Promise<OutboxFlushResult> {
  const userId = getStoreOwner();
  const result = { processed: 0, failed: 0, skipped: 0 };
  const tried = new Set<string>();
  // Without a sign-in, the server would refuse everything. The same is true while an administrator sees the app as somebody
  // else.
  const isSignedIn = userId !== null && mayChange() && (await getSessionOwner()) === userId;
  if (!isSignedIn) await showWaiting();
  while (isSignedIn && isStoreOf(userId)) {
    const due = await getPendingOutboxOperations(READ_AT_ONCE, lane);
    const operation = due.find(({ id }) => !tried.has(id));
    if (!operation) break;
    tried.add(operation.id);

    if (isSpent(operation)) {
      await shelve(operation);
      result.skipped++;
      continue;
    }
    try {
      await deliver(operation, userId);
      result.processed++;
    } catch (error) {
      if (!isStoreOf(userId)) break;
      result.failed++;
      console.warn('[ChatOffline] Failed to process outbox operation', operation.id, messageOf(error));
      if (isRefusal(error)) await refuseOperation(operation, error);
      // Without a connection, later messages must not overtake this one. A file may just be too large for the signal, so the
      // next one is still tried.
      else if (lane === 'messages') {
        await showWaiting();
        break;
      }
    }
  }
  return result;
}

function isSpent({ id, retryCount, createdAt }: OutboxOperation): boolean {
  const age = Date.now() - createdAt;
  if (retryCount >= MAX_TRIES) {
    console.warn(`[ChatOffline] Skipping operation ${id} - exceeded max retries (${retryCount})`);
  } else if (createdAt && age > SHELVED_AFTER_MS) {
    console.warn(
      `[ChatOffline] Skipping operation ${id} - too old (created ${Math.round(age / HOUR_MS)}h ago)`,
    );
  } else {
    return false;
  }
  return true;
}

/** While the app is in the background, nothing is tried again until the user returns. */
async function planNextRun(userId: AccountId, { processed }: OutboxFlushResult): Promise<void> {
  clearTimeout(nextRun);
  const next = await getNextAttempt();
  if (next === null) return;
  fruitlessRuns = processed > 0 ? 0 : fruitlessRuns + 1;
  clearTimeout(nextRun);
  const wait = Math.min(waitAfter(Math.max(fruitlessRuns, 1)), next - Date.now());
  nextRun = setTimeout(() => {
    if (AppState.currentState !== 'background') flushChatOutbox(userId).catch(() => {});
  }, wait);
}
