import { createQueues } from '@/lib/state/createQueue';
import { isUnreachable, UNREACHABLE_CODE } from '@/lib/text/errorText';

import { muteForOthers } from '../alertQueue';
import { UNANSWERED } from '../answeredFetch';
import { isConnected } from '../connection';
import { whoAsks } from '../supabaseData';

/** A server that was only slow gets the time to end what it does. */
const PAUSE_MS = 1_000;
/** So often something is sent: two answers can get lost in a row. */
const MOST_TRIES = 3;
/** Whoever has waited longer is told, in place of waiting as long again. */
const PATIENCE_MS = 10_000;

/** No answer came. What was asked for may have been done all the same. */
export function isUnanswered(failure: unknown): boolean {
  const { errorCode, context, cause } = (failure ?? {}) as Partial<Record<string, unknown>>;
  // A server function's failure holds the raw answer.
  const { status } = (context ?? {}) as { status?: unknown };
  return (
    isUnreachable(failure) ||
    errorCode === UNREACHABLE_CODE ||
    status === UNANSWERED ||
    (cause !== undefined && isUnanswered(cause))
  );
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
  if (isUnanswered(failure)) {
    await pause();
    // To look takes several tries, and whoever has no network shouldn't wait for them.
    if (!isConnected()) return null;
  }
  return look().catch(() => null);
}

/** Whoever is around another `sendAgainIfLost` doesn't try all of it again, however the failure is told there. */
const triedAll = new WeakSet<object>();
const wasTried = (failure: unknown): boolean =>
  failure instanceof Object && (triedAll.has(failure) || wasTried((failure as { cause?: unknown }).cause));

/**
 * For what can be sent twice and happens once. Nobody is told that it failed when only its answer got lost, and whoever has
 * no network hears of it at once. `send` hears whether it is sent again.
 */
export async function sendAgainIfLost<Answer>(
  send: (isAgain: boolean) => PromiseLike<Answer>,
): Promise<Answer> {
  const asker = whoAsks();
  const wasConnected = isConnected();
  const begun = Date.now();
  // Whoever has signed in meanwhile hasn't asked for it. Only what ends at once isn't told to them.
  const isOthers = () => whoAsks() !== asker;
  for (let tries = 1; ; tries++) {
    try {
      return await send(tries > 1);
    } catch (failure) {
      if (tries === MOST_TRIES) triedAll.add(failure as object);
      const isOver = wasTried(failure) || Date.now() - begun > PATIENCE_MS;
      if (!wasConnected || !isUnanswered(failure) || isOver || isOthers()) throw failure;
      await pause();
      if (!isConnected() || isOthers()) throw failure;
    }
  }
}

const inTurn = createQueues();

/** After an insert under an id of its own: sent again, it finds the record there, which stays as it is by now. */
export function throwUnlessKnown(error: { code: string } | null): void {
  if (error && error.code !== '23505') throw error;
}

/** For what can be changed again before its answer is there, such as a switch: what was chosen last arrives last. */
export function sendInTurn<Answer>(name: string, send: () => PromiseLike<Answer>): Promise<Answer> {
  return writeInTurn(name, () => sendAgainIfLost(send));
}

/** The same for what mustn't be sent again. */
export function writeInTurn<Answer>(name: string, write: () => Promise<Answer>): Promise<Answer> {
  const asker = whoAsks();
  return inTurn(name, async () => {
    if (whoAsks() !== asker) throw new Error('Somebody else has since signed in');
    return write();
  });
}

/** For a removal, which would find nothing the second time. Null when it was the first that removed it. */
export function removeAgainIfLost<Answer>(
  remove: () => PromiseLike<Answer>,
  isThere: () => Promise<boolean>,
): Promise<Answer | null> {
  return sendAgainIfLost(async (isAgain) => (isAgain && !(await isThere()) ? null : remove()));
}

async function pause(): Promise<void> {
  const muteIfOver = muteForOthers();
  await new Promise((done) => setTimeout(done, PAUSE_MS));
  muteIfOver();
}
