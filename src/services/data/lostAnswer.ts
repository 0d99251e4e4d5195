import { UNREACHABLE_CODE } from '@/lib/text/errorText';

import { UNANSWERED } from '../answeredFetch';

/** A server that was only slow gets the time to end what it does. */
const PAUSE_MS = 1_000;

/** No answer came. What was asked for may have been done all the same. */
export function isUnanswered(failure: unknown): boolean {
  const { code, errorCode, context } = (failure ?? {}) as Partial<Record<string, unknown>>;
  // A server function's failure holds the raw answer.
  const { status } = (context ?? {}) as { status?: unknown };
  return (code ?? errorCode) === UNREACHABLE_CODE || status === UNANSWERED;
}

/**
 * Before anybody is told that something failed: its answer may have got lost, and another try was refused because it is
 * done. `look` reads what is so now and gives what the answer would have said, or null where it isn't done. Null too where
 * that can't be told.
 */
export async function lookBeforeTelling<Answer>(
  failure: unknown,
  look: () => Promise<Answer | null>,
): Promise<Answer | null> {
  if (isUnanswered(failure)) await pause();
  return look().catch(() => null);
}

/** For what can be sent twice and happens once. Nobody is told that it failed when only its answer got lost. */
export async function sendAgainIfLost<Answer>(send: () => PromiseLike<Answer>): Promise<Answer> {
  try {
    return await send();
  } catch (failure) {
    if (!isUnanswered(failure)) throw failure;
    await pause();
    return send();
  }
}

const pause = () => new Promise((done) => setTimeout(done, PAUSE_MS));
