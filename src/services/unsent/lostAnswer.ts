// What must not get lost on its way to the server, and what to take for it:
// - a form with a button that sends it: `useSave`, or for the fields of a record `useForm`. With a `draftKey` it has a draft
// - other words that somebody is typing, such as a chat message: `useDraft`, and outside of components `drafts`
// - a text in which several people write, and which is saved while they do: `writtenTexts`
// - other work that is sent at once or, without a network, later: `keptUntilSent`. Its tries are timed by `retrySchedule`
// - work that a feature sends by rules of its own: `unsentStorage`, which only keeps it on the phone
// - a request that takes effect once, however often it is sent: `sendAgainIfLost`
// - a request that seems to have failed, but may have been carried out: `lookBeforeTelling`
// - a new record that is sent without `useSave`: `newRecordIds`, so that another try doesn't create a second one
// - a change of a chart, an order or a support item that others may be changing, too: `writeUnlessChanged`

import { createQueues } from '@/lib/state/createQueue';
import { isUnreachable, UNREACHABLE_CODE } from '@/lib/text/errorText';

import { muteForOthers } from '../alertQueue';
import { UNANSWERED } from '../answeredFetch';
import { isConnected } from '../connection';
import { whoAsks } from '../supabaseData';

/** How long to wait before another try, so that a slow server can finish what it does. */
const PAUSE_MS = 1_000;
/** How often something is sent at most: two answers can get lost in a row. */
const MOST_TRIES = 3;
/** After this long the user is told of the failure, rather than left waiting for another try. */
const PATIENCE_MS = 10_000;

/** Whether no answer came. The server may have done what was asked all the same. */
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
 * Finds out whether something was done although it seems to have failed: its answer may have got lost, or a second try was
 * refused because the first had worked. `look` reads the current state and gives what the answer would have said, or null if
 * it wasn't done. The result is also null when that can't be found out.
 */
export async function lookBeforeTelling<Answer>(
  failure: unknown,
  look: () => Promise<Answer | null>,
): Promise<Answer | null> {
  if (isUnanswered(failure)) {
    await pause();
    // Looking takes several tries, and a user without a network shouldn't wait for them.
    if (!isConnected()) return null;
  }
  return look().catch(() => null);
}

/**
 * Failures that have had all their tries. Where one `sendAgainIfLost` runs inside another, the outer one doesn't begin all
 * over, even if the failure comes wrapped in another error.
 */
const triedAll = new WeakSet<object>();
const wasTried = (failure: unknown): boolean =>
  failure instanceof Object && (triedAll.has(failure) || wasTried((failure as { cause?: unknown }).cause));

/**
 * Sends something again when its answer got lost, so that nobody is told of a failure that was none. Only for what takes
 * effect once, however often it is sent. Without a network it fails at once. `isAgain` says whether this is another try.
 */
export async function sendAgainIfLost<Answer>(
  send: (isAgain: boolean) => PromiseLike<Answer>,
): Promise<Answer> {
  const asker = whoAsks();
  const wasConnected = isConnected();
  const begun = Date.now();
  // If somebody else has signed in since, there is no other try: it would go out in their name, and they would be told how
  // it ended.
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

/**
 * Call this after an insert with an id that the app has made. It ignores that the record exists: an earlier try has added
 * it, and the record stays as it is by now.
 */
export function throwUnlessKnown(error: { code: string } | null): void {
  if (error && error.code !== '23505') throw error;
}

/** For what can be changed again before the server has answered, such as a switch: what was chosen last arrives last. */
export function sendInTurn<Answer>(name: string, send: () => PromiseLike<Answer>): Promise<Answer> {
  return writeInTurn(name, () => sendAgainIfLost(send));
}

/** Like `sendInTurn`, for what must not be sent a second time. */
export function writeInTurn<Answer>(name: string, write: () => Promise<Answer>): Promise<Answer> {
  const asker = whoAsks();
  return inTurn(name, async () => {
    if (whoAsks() !== asker) throw new Error('Somebody else has since signed in');
    return write();
  });
}

/** For a removal: a second try would find nothing to remove. Null when an earlier try has removed the record. */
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
